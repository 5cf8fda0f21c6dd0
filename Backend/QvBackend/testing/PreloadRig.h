// For tests: an engine that preloads patches. Tests can see which sample files are opened, and make threads wait when
// they open them.

#pragma once

#include "QvBackend/Patch/QvPatchContainer.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "support/Tones.h"
#include "support/Wait.h"
#include "testing/PlayingEngine.h"

#include <juce_data_structures/juce_data_structures.h>

namespace test
{

/// Records which sample files an engine opens. To do this, install() replaces the engine's function for opening files.
class WatchedDisk
{
public:
    struct Opening
    {
        std::string path;
        std::chrono::steady_clock::time_point time;
    };

    static void install(Sampler::EngineBase& engine)
    {
        realOpen = std::exchange(engine.getDataReaderProvider()->getFunctions()->open, open);
    }

    /// Returns the sample files that the engine has opened in this folder and its subfolders, in the order in which
    /// they were opened.
    static std::vector<Opening> getOpenings(const TempDir& folder)
    {
        const std::lock_guard lock(mutex);
        auto found = openings;
        std::erase_if(found, [&](const Opening& opening) { return !opening.path.starts_with(folder / ""); });
        return found;
    }

    /// While this object exists, threads that open a sample have to wait if its path contains `text`. Only one such
    /// object may exist at a time.
    struct Stall
    {
        explicit Stall(const std::string& text) { stalledText.store(text); }
        ~Stall() { stalledText.store({}); }
        bool waitUntilThreadIsBlocked() const
        {
            return waitUntil([] { return held > 0; });
        }
    };

private:
    static bool isStalled(std::string_view path)
    {
        const auto text = stalledText.get();
        return !text.empty() && path.find(text) != path.npos;
    }

    static bool open(void* instance, const char* path)
    {
        if (std::string_view(path).ends_with(".wav"))
        {
            {
                const std::lock_guard lock(mutex);
                openings.push_back({path, std::chrono::steady_clock::now()});
            }
            if (isStalled(path))
            {
                ++held;
                waitUntil([path] { return !isStalled(path); }, std::chrono::minutes(5));
                --held;
            }
        }
        return realOpen.load()(instance, path);
    }

    static inline std::atomic<bool (*)(void*, const char*)> realOpen;
    static inline std::mutex mutex;
    static inline std::vector<Opening> openings;
    static inline Sampler::SharedValue<std::string> stalledText{""};
    static inline std::atomic<int> held{0};
};

struct PreloadRig
{
    using PatchPtr = std::shared_ptr<Sampler::QvPatch>;

    /// Adds an active patch with this SFZ text. It isn't deployed (loaded into the engine) yet.
    PatchPtr addPatch(const std::string& text)
    {
        const auto files = std::make_shared<Sampler::QvDefinitionFileMap>();
        const auto path = engine.writePatch(text);
        files->setPatchDefinition("mic", "articulation", path);
        const auto patch = patches.addPatch("instrument", path, "mic", files, nullptr);
        patch->micPositionId.set("mic");
        patch->articulationId.set("articulation");
        patch->setInstrumentOmniModeExt(true);
        patch->setArticulationActiveExt(true);
        return patch;
    }

    /// Loads a patch into the engine. The patch has its own sample for each key, beginning with key 60. The samples are
    /// called "<name>0.wav", "<name>1.wav" and so on.
    PatchPtr deployTones(const std::string& name, int keyCount, const std::string& opcodes = {})
    {
        const auto tone = sine({.seconds = 0.6});
        std::string text = "<group> " + opcodes + "\n";
        for (int index = 0; index < keyCount; ++index)
        {
            const auto file = name + std::to_string(index) + ".wav";
            writeWave(engine.folder / file, tone, 16);
            text += "<region> sample=" + file + " key=" + std::to_string(60 + index) + "\n";
        }
        const auto patch = addPatch(text);
        patch->deploy();
        return patch;
    }

    bool waitForPreloads() const
    {
        return waitUntil([this] { return !preloader->isPreloading(); });
    }

    std::uint64_t getPreloadedBytes() const { return engine.getPermanentSampleCachePageMemoryUsage(); }

    juce::UndoManager undoManager;
    PlayingEngine engine{48000, WatchedDisk::install};
    Sampler::QvPatchContainer patches{engine};
    std::optional<Sampler::QvPreloaderModel> preloader{std::in_place, undoManager, patches, engine};
};

} // namespace test
