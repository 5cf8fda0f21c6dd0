#include "QvBackend/Download/QvDownloader.h"

#include <gtest/gtest.h>

namespace Sampler
{

TEST(QvDownloader, AsksOnlyRegisteredUsersAboutAnInstrument)
{
    struct Pianist : QvDownloader::InstrumentUser
    {
        bool isInstrumentLoaded(const std::string& instrumentId) override { return instrumentId == "piano"; }
    } user;

    QvDownloader downloader;
    downloader.registerInstrumentUser(&user);
    downloader.registerInstrumentUser(&user);
    EXPECT_TRUE(downloader.isInstrumentBeingUsed("piano"));
    EXPECT_FALSE(downloader.isInstrumentBeingUsed("harp"));

    downloader.unregisterInstrumentUser(&user);
    EXPECT_FALSE(downloader.isInstrumentBeingUsed("piano"));
}

} // namespace Sampler
