// Imports installed packages into the library. The downloader's thread loads the mic-position file, and the message
// thread then updates the library.

#pragma once

#include "Backend/Model/MessageThread.h"
#include "QvBackend/Download/QvDownloaderStage.h"

namespace Sampler
{

class QvMicPositionFile;

/// The last stage. It reads the mic-position file of each installed package, and updates the library with its contents.
/// The package then has the status IMPORTED and the result DONE. If this fails, the stage reports the reason and ends
/// the installation of the package.
class QvDownloaderImportingStage final : public QvDownloaderStage
{
public:
    using QvDownloaderStage::QvDownloaderStage;

    void process() override;

private:
    struct Import
    {
        Package package;
        std::shared_ptr<QvMicPositionFile> file;
    };

    void load(const Package& package);
    void importPending();
    void import(const Import& pending);

    std::mutex importsMutex;
    std::vector<Import> imports;
    MessageThreadTask importTask{[this] { importPending(); }};
};

} // namespace Sampler
