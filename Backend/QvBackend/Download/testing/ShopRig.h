// For tests: runs a local web service, and writes its address to "User.json". Create this object before the first
// sampler model, because the address is only read once.
//
//     struct StoreTest : testing::Test, test::ShopRig, test::EditorRig {};

#pragma once

#include "QvBackend/Library/testing/TestLibrary.h"

#include "TestService.h"

namespace test
{

class TestInstance;

/// The base class of tests that use the web service. Each test starts and ends without a library. At the end, all
/// instruments in the default folder are deleted too.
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

    /// Waits until the condition is true. Meanwhile, runs the work that is queued for the message thread. Returns false
    /// if the condition is still false after five minutes.
    [[nodiscard]] static bool workUntil(const std::function<bool()>& condition);

    const TempDir serviceFolder;
    service::TestService shopService;
};

/// Updates the library from the web service and waits for it. The thumbnails may arrive later. Returns false if the
/// update fails.
[[nodiscard]] bool updateLibrary();

/// Loads the instrument from the library, plays note 60, and removes the instrument. Returns true if the microphone
/// positions "close" and "room" could be heard.
bool soundsFromLibrary(TestInstance& instance, const std::string& instrumentId);

/// Returns the texts of the reported messages, oldest first.
std::vector<std::string> getTexts(const ReportRecorder& reports);

/// Returns all files in the folder and below. The keys are relative paths, and the values are hashes of the contents.
std::map<std::string, std::size_t> listFiles(const std::filesystem::path& folder);

} // namespace test
