// The dialog that asks for the name of a merged microphone position.

#pragma once

#include "QvFrontend/Mixer/Merge/QvMicMergeSetupView.h"

namespace Sampler
{

/// A modal dialog inside the mixer page. When the dialog closes, it is only hidden. So it still contains the name when
/// it opens again.
class QvMicMergeSetupWindow : public juce::DialogWindow
{
public:
    /// When the dialog has closed, it calls one of these functions: startMicMerge() if the user has accepted a name,
    /// and cancel() otherwise.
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

    /// The dialog keeps only a weak reference to the listener, so the listener may be deleted first.
    void setListener(Listener* newListener) { listener = newListener; }
    /// Opens the dialog. It refuses the names in `takenNames`, regardless of upper and lower case.
    void open(std::vector<std::string> takenNames);
    /// Does the same as a click on "Cancel". Does nothing if the dialog is closed.
    void closeButtonPressed() override;

private:
    bool escapeKeyPressed() override;
    /// Selects the name, so that the user can type another one at once.
    void selectName();
    void accept();
    void close(int result);

    QvMicMergeSetupView setupView;
    std::vector<std::string> existingNames;
    juce::WeakReference<Listener> listener;
};

} // namespace Sampler
