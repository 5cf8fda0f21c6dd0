// The base class of the dialogs that add and remove a content directory. It shows a title, two lines of text, and the
// buttons "Cancel" and "OK".

#pragma once

#include "QvFrontend/Toolkit/Widgets/DialogButton.h"

namespace Sampler
{

/// The dialog only reports the user's answer. Its owner does the work, and closes the window.
class DirectoryDialog : public juce::Component
{
public:
    static constexpr int width = 380, height = 240;

    void paint(juce::Graphics& g) override;

protected:
    DirectoryDialog(juce::String dialogTitle, juce::StringArray explanationLines);

    static void drawHeading(juce::Graphics& g, const juce::String& text, int x, int y);
    static void drawRemark(juce::Graphics& g, const juce::String& text, int x, int y);

private:
    virtual void answer(bool confirmed) = 0;

    const juce::String title;
    const juce::StringArray explanation;
    DialogButton cancelButton{"Cancel"};
    DialogButton okButton{"OK"};
};

} // namespace Sampler
