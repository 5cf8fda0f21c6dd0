// The header's search field.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// A click selects the text of the former search, also when the field has kept the focus since.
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
