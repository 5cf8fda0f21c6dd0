// The dialog that asks for the name of a merged position.

#pragma once

#include "QvFrontend/Mixer/Merge/QvMicMergeSetupView.h"

namespace Sampler
{

/// A modal child of the mixer page. Between uses it is hidden, and keeps the name.
class QvMicMergeSetupWindow : public juce::DialogWindow
{
public:
    /// It is called when the dialog has closed.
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

    /// Held weakly.
    void setListener(Listener* newListener) { listener = newListener; }
    /// It will refuse these names, whatever their case.
    void open(std::vector<std::string> takenNames);
    /// As "Cancel". Does nothing while the dialog is closed.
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
