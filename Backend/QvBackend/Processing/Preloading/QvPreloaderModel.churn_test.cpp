// Tests that a note keeps playing while patches are added and removed, or while another player is destroyed.

#include "Backend/Console/testing/ReportRecorder.h"
#include "QvBackend/testing/PreloadRig.h"
#include "support/Meanwhile.h"
#include "support/Measure.h"

#include <gtest/gtest.h>

#include <future>
#include <random>

using namespace Sampler;
using test::WatchedDisk;

namespace
{

/// Plays a preloaded, looped note on its own thread, and checks that it has no gaps.
class HeldNote
{
public:
    explicit HeldNote(test::PreloadRig& rig) : engine(rig.engine)
    {
        rig.deployTones("held", 1, "loop_mode=loop_continuous loop_start=0 loop_end=4409");
        EXPECT_TRUE(rig.waitForPreloads());
        engine.setOffline(false);
        engine.noteOn();
        level = test::peak(engine.render(2048)[0]);
        EXPECT_GT(level, 0.1);
        thread = std::jthread([this](const std::stop_token& stop) { renderUntil(stop); });
    }

    ~HeldNote() { EXPECT_EQ(gaps, 0); }

    bool rendersAnotherBlock() const
    {
        return test::waitUntil([this, before = blocks.load()] { return blocks > before + 1; });
    }

private:
    void renderUntil(const std::stop_token& stop)
    {
        const ScopedAsyncTriggering audioThread;
        for (; !stop.stop_requested(); ++blocks)
        {
            gaps += test::peak(engine.render(128, 128)[0]) < 0.9 * level;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    test::PlayingEngine& engine;
    double level = 0.0;
    std::atomic<int> blocks{0}, gaps{0};
    std::jthread thread;
};

/// Deploys 50 patches that share some of their files. In between, changes and removes patches at random.
void churn(test::PreloadRig& rig, const std::function<void()>& afterEach)
{
    for (int file = 0; file < 20; ++file)
        test::writeWave(rig.engine.folder / ("churn" + std::to_string(file) + ".wav"), test::sine({.seconds = 0.3}));

    std::mt19937 random(7);
    std::vector<test::PreloadRig::PatchPtr> alive;
    for (int count = 0; count < 50; ++count)
    {
        std::string text;
        for (const char* trigger : {"attack", "attack", "release"})
            text += "<region> key=30 sample=churn" + std::to_string(random() % 20) + ".wav trigger=" + trigger + "\n";
        alive.emplace_back(rig.addPatch(text))->deploy();
        alive[random() % alive.size()]->setArticulationReleasesExt(random() % 2 == 0);
        if (random() % 3 != 0)
        {
            const auto chosen = alive.begin() + random() % alive.size();
            rig.patches.removePatch(*chosen);
            alive.erase(chosen);
        }
        afterEach();
    }
}

} // namespace

TEST(QvPreloaderChurn, DestroyingAnInstanceWaitsForItsReadsAndDoesNotDisturbOthers)
{
    const test::ReportRecorder reports;
    auto first = std::make_unique<test::PreloadRig>();
    test::PreloadRig second;
    const HeldNote note(second);

    churn(*first, [] {});
    std::atomic<bool> hasPreloaderEnded = false;
    std::future<void> ending;
    {
        const WatchedDisk::Stall stall("last5.wav");
        first->deployTones("last", 20);
        ASSERT_TRUE(stall.waitUntilThreadIsBlocked());
        ending = test::tryToInterrupt([&] { first->preloader.reset(), hasPreloaderEnded = true, first.reset(); });
        EXPECT_FALSE(hasPreloaderEnded);
        EXPECT_TRUE(note.rendersAnotherBlock());
    }
    ending.get();

    const auto before = second.getPreloadedBytes();
    second.deployTones("later", 3);
    ASSERT_TRUE(second.waitForPreloads());
    EXPECT_EQ(second.getPreloadedBytes(), 4 * before);
    EXPECT_TRUE(reports.messages().empty());
}

TEST(QvPreloaderChurn, AHeldNoteKeepsPlayingWhilePatchesChangeAndADiskReadIsBlocked)
{
    const test::ReportRecorder reports;
    test::PreloadRig rig;
    const HeldNote note(rig);
    {
        const WatchedDisk::Stall stall("slow");
        const auto slow = rig.deployTones("slow", 8);
        ASSERT_TRUE(stall.waitUntilThreadIsBlocked());
        slow->redeploy();
        churn(rig, [&] { ASSERT_TRUE(note.rendersAnotherBlock()); });
    }
    ASSERT_TRUE(rig.waitForPreloads());
    for (const auto& patch : rig.patches.snapshot())
        EXPECT_EQ(patch->preloadStage.get(), PreloadStage::Done);
    EXPECT_TRUE(reports.messages().empty());
}
