// For tests: opens the complete window of the player. The test can load the instrument "testtone", click in the window,
// and check the sound:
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
    /// If this is false, the editor stays closed until openEditor() is called.
    bool open = true;
};

/// There can be several EditorRig objects at the same time. Each of them is a separate instance of the player, with its
/// own editor.
class EditorRig : public Screen, public LoadingRig
{
public:
    explicit EditorRig(EditorOptions options = {});
    ~EditorRig();

    /// Opens a new editor. If one is already open, closes it first.
    void openEditor();
    void closeEditor();
    juce::Component& getEditor();
    void resizeEditor(int width, int height);

    /// Refreshes the pages, and delivers notifications from other threads. The editor's timer does the same regularly.
    void tick();
    /// Stops the timer of the open editor. From now on, the pages are only refreshed when the test calls tick().
    void stopTicking();

private:
    Sampler::MasterController& getMasterController();

    const std::unique_ptr<juce::AudioProcessor> processor;
    std::optional<juce::Point<int>> editorPosition;
    std::unique_ptr<juce::Component> editor;
};

} // namespace test
