// For tests: the real editor on a Screen, over an instance that can load "testtone" and be heard.
//
//     struct MixerTest : testing::Test, test::EditorRig {};
//
//     TEST_F(MixerTest, MuteSilences)
//     {
//         load();
//         click("Mixer");
//         click("M");
//         EXPECT_EQ(test::peak(play(60)[0]), 0);
//     }

#pragma once

#include "QvBackend/Sampler/Loading/testing/LoadingRig.h"
#include "QvFrontend/Toolkit/testing/Screen.h"

namespace juce
{
class AudioProcessor;
}

namespace Sampler
{
class MasterController;
}

namespace test
{

struct EditorOptions
{
    bool standalone = false;
    /// Otherwise the editor stays closed until openEditor().
    bool open = true;
};

/// A second rig is a second instance in the same process, with its editor beside the first.
class EditorRig : public Screen, public LoadingRig
{
public:
    explicit EditorRig(EditorOptions options = {});
    ~EditorRig();

    /// Builds a new editor, after closing an open one.
    void openEditor();
    void closeEditor();
    juce::Component& getEditor();
    void resizeEditor(int width, int height);

    /// One tick of the editor's timer, now: refreshes the pages, and delivers what other threads have notified.
    void tick();
    /// Leaves the ticks of the open editor to the test.
    void stopTicking();

private:
    Sampler::MasterController& getMasterController();

    const std::unique_ptr<juce::AudioProcessor> processor;
    std::unique_ptr<juce::Component> editor;
};

} // namespace test
