// For tests: installed content, and the ways to look at an instance document.

#pragma once

#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvBackend/testing/TestInstance.h"
#include "TestTone.h"
#include "support/Files.h"
#include "support/Measure.h"

#include <sstream>

namespace test
{

/// Two instances that share a library, and a drive for its content.
struct Projects
{
    using Definition = Sampler::QvInstrumentDefinition;

    /// Nothing is preloaded, so that a test may take files away without a worker missing them.
    Projects() { original.model.getPreloader().preloadTime.set(0.0); }

    /// Writes the content and enters it into the library, which isn't saved.
    Definition install(const content::Instrument& tone = content::describeTestTone(),
                       content::Packaging packaging = content::Packaging::plain)
    {
        const auto& fileManager = Sampler::QvBackendFileManager::getInstance();
        paths = content::writeTestTone(drive, packaging, tone);
        for (const auto& path : paths)
            library.importMicPositionFile(*fileManager.loadMicPositionFile(path), false);
        return *fileManager.loadInstrumentDefinition(paths);
    }

    std::shared_ptr<Sampler::QvInstrumentModel> load(const Definition& definition, int midiChannel = -1)
    {
        return original.model.loadInstrument(definition, {.midiChannel = midiChannel}).instrument;
    }

    /// Saves the one instance, and loads that into the other. Answers with the text.
    std::string restore()
    {
        auto text = original.model.serialize();
        restored.model.deserialize(text);
        return text;
    }

    const TempDir folder;
    const std::filesystem::path drive = folder.path() / "drive";
    TestInstance original, restored;
    Sampler::QvLibraryModel& library = original.model.getLibraryModel();
    /// The mic-position files that were installed last.
    std::vector<std::string> paths;
};

/// A file or folder is away while this lives.
class Unplugged
{
public:
    explicit Unplugged(std::filesystem::path what) : path(std::move(what)) { std::filesystem::rename(path, away); }
    ~Unplugged() { std::filesystem::rename(away, path); }

private:
    const std::filesystem::path path, away = path.string() + ".away";
};

/// These are new with every load.
inline std::string withoutInstanceIds(const std::string& document)
{
    std::string text;
    std::istringstream lines(document);
    for (std::string line; std::getline(lines, line);)
        if (line.find("\"instanceId\"") == std::string::npos)
            text += line + '\n';
    return text;
}

inline std::string savedText(TestInstance& instance)
{
    return withoutInstanceIds(instance.model.serialize());
}

/// The ids of what a note on key 60 plays, as "left | right".
inline std::string listen(TestInstance& instance, int midiChannel = 1)
{
    const auto outputs = instance.play(60, midiChannel);
    std::string text;
    for (const int side : {0, 1})
    {
        for (const std::string id : {"sus", "stac", "pmsoft", "pmloud", "leg"})
            if (amplitudeAt(outputs[side], content::getTestToneFrequency(id), TestInstance::sampleRate) > 0.02)
                text += side == 0 ? id + " " : " " + id;
        text += side == 0 ? "|" : "";
    }
    return text;
}

inline void pressKeySwitch(TestInstance& instance, int key, int midiChannel = 1)
{
    instance.play(key, midiChannel);
}

} // namespace test
