// The search field in the header bar. If the user clicks the field after a search, its whole text is selected, so that
// typing begins a new search. This even works if the field has kept the keyboard focus.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvSearchBox : public juce::Component, private juce::TextEditor::Listener
{
public:
    QvSearchBox();

    std::string getSearchQuery() const { return editor.getText().toStdString(); }

    void paint(juce::Graphics& graphics) override;
    void resized() override;
    void mouseUp(const juce::MouseEvent& event) override;

    juce::TextEditor editor;

private:
    void textEditorReturnKeyPressed(juce::TextEditor&) override { isSearched = true; }
    void textEditorTextChanged(juce::TextEditor&) override { isSearched = false; }

    bool isSearched = false;
    const std::unique_ptr<juce::Drawable> magnifier;
};

} // namespace Sampler
