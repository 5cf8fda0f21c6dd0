// For tests: a running test service that "User.json" names. Make it before the first sampler model.
//
//     struct StoreTest : testing::Test, test::ShopRig, test::EditorRig {};

#pragma once

#include "QvBackend/Library/testing/TestLibrary.h"

#include "TestService.h"

namespace test
{

class TestInstance;

/// It begins and ends without a library, and without content on the start-up volume.
struct ShopRig : WithoutLibraryFiles
{
    enum class Scheme
    {
        http,
        /// With a certificate that the player trusts.
        https
    };

    explicit ShopRig(Scheme scheme = Scheme::http);
    ~ShopRig();

    /// Runs the work that is handed to the message thread meanwhile. False after a generous time.
    [[nodiscard]] static bool workUntil(const std::function<bool()>& condition);

    const TempDir serviceFolder;
    service::TestService shopService;
};

/// Waits until the catalogue is merged. The pictures may come later.
[[nodiscard]] bool updateLibrary();

/// Loads the instrument from the library, plays note 60 and removes it again. True when "close" and "room" sounded.
bool soundsFromLibrary(TestInstance& instance, const std::string& instrumentId);

/// Oldest first.
std::vector<std::string> getTexts(const ReportRecorder& reports);

/// Every file below the folder, by its path from there, with a hash of its bytes.
std::map<std::string, std::size_t> listFiles(const std::filesystem::path& folder);

} // namespace test
