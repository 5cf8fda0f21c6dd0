// The dialog that asks for the name of a merged microphone position.

#pragma once

#include "QvFrontend/Mixer/Merge/QvMicMergeSetupView.h"

namespace Sampler
{

/// A modal dialog inside the mixer page. Closing only hides it, so the name is still there when it opens again.
class QvMicMergeSetupWindow : public juce::DialogWindow
{
public:
    /// Called after the dialog has closed.
    class Listener
    {
    public:
        virtual ~Listener() = default;

        virtual void startMicMerge(const juce::String& name) = 0;
        virtual void cancel() = 0;

    private:
        JUCE_DECLARE_WEAK_REFERENCEABLE(Listener)
    };

    QvMicMergeSetupWindow();

    /// The listener may be deleted before the dialog.
    void setListener(Listener* newListener) { listener = newListener; }
    /// Opens the dialog. It refuses the names in `takenNames`, even if the user types them with different capital
    /// letters.
    void open(std::vector<std::string> takenNames);
    /// Does the same as a click on "Cancel". Does nothing if the dialog is closed.
    void closeButtonPressed() override;

private:
    bool escapeKeyPressed() override;
    void accept();
    void close(int result);

    QvMicMergeSetupView setupView;
    std::vector<std::string> existingNames;
    juce::WeakReference<Listener> listener;
};

} // namespace Sampler
