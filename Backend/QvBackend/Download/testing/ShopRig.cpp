/*
 * Connects the player to a local web service and checks what it installs. The constructor writes
 * the settings of the service to the user file and loads them into the shared QvUserContextModel,
 * and the destructor removes the file again. Helpers that wait for the player use workUntil(),
 * since a plain wait would block the message thread and the work queued for it.
 */
#include "QvBackend/Download/testing/ShopRig.h"

#include "Backend/Model/MessageThread.h"
#include "Backend/Net/HttpClient.h"
#include "QvBackend/Library/QvLibraryUpdater.h"
#include "QvBackend/User/QvUserContextModel.h"
#include "QvBackend/testing/TestInstance.h"

#include "TestTone.h"
#include "support/Measure.h"
#include "support/Wait.h"

namespace test
{
namespace
{

namespace fs = std::filesystem;
using namespace Sampler;

std::optional<service::Certificate> makeTrustedCertificate(ShopRig::Scheme scheme, const fs::path& folder)
{
    if (scheme == ShopRig::Scheme::http)
        return std::nullopt;

    const auto certificate = service::makeCertificate(folder, "IP:127.0.0.1");
    trustCertificateFile(certificate.file);
    return certificate;
}

} // namespace

// `serviceFolder` is declared before `shopService`, so it already exists when the certificate is
// written into it.
ShopRig::ShopRig(Scheme scheme)
    : shopService(serviceFolder.path(), makeTrustedCertificate(scheme, serviceFolder.path()))
{
    writeFile(QvBackendFileManager::getUserContextFilePath(), shopService.makeUserSettings());
    QvUserContextModel::getInstance().loadFromFile();
}

ShopRig::~ShopRig()
{
    trustCertificateFile({});
    fs::remove(QvBackendFileManager::getUserContextFilePath());
    // remove_all() accepts missing folders, so tests that install nothing can end here too.
    for (const auto* area : {"Content", "Download"})
        fs::remove_all(fs::path(QvBackendFileManager::getSystemVolumeBaseDirPath()) / area);
}

bool ShopRig::workUntil(const std::function<bool()>& condition)
{
    return waitUntil(
        [&]
        {
            runQueuedMessageThreadWork();
            return condition();
        },
        std::chrono::minutes(5));
}

bool updateLibrary()
{
    std::optional<bool> result;
    juce::SharedResourcePointer<QvLibraryUpdater>()->update([&](bool isUpdated) { result = isUpdated; });
    // If the time runs out, `result` is still empty. The && then returns false without reading it.
    return ShopRig::workUntil([&] { return result.has_value(); }) && *result;
}

bool soundsFromLibrary(TestInstance& instance, const std::string& instrumentId)
{
    auto& model = instance.model;
    model.loadInstrument(*model.getLibraryModel().tryGetInstrumentWithId(instrumentId)->getInstrumentDefinition(),
                         {.ids = {"sus"}});
    instance.waitForPreloads();
    const auto outputs = instance.play();
    // Takes the first instrument, so no other one may be loaded before the call.
    model.removeInstrument(model.instruments.at(0));

    const auto sounds = [](Signal channel)
    { return amplitudeAt(channel, content::getTestToneFrequency("sus"), TestInstance::sampleRate) > 0.05; };
    // Checks both outputs separately. A single silent one is enough for false.
    return sounds(outputs[0]) && sounds(outputs[1]);
}

std::vector<std::string> getTexts(const ReportRecorder& reports)
{
    std::vector<std::string> texts;
    for (const auto& message : reports.messages())
        texts.push_back(message.text);
    return texts;
}

std::map<std::string, std::size_t> listFiles(const fs::path& folder)
{
    std::map<std::string, std::size_t> files;
    // With the error code, a missing folder gives an empty map instead of an exception.
    std::error_code missing;
    for (const auto& entry : fs::recursive_directory_iterator(folder, missing))
        if (entry.is_regular_file())
            files[entry.path().lexically_relative(folder)] = std::hash<std::string>()(readFile(entry.path()));
    return files;
}

} // namespace test
