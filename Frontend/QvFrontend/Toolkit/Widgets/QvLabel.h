// A label that shows one line of text without a border.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// The default font is QvFont::large. A disabled label looks like an enabled one.
class QvLabel : public SelfStyled<juce::Label>
{
public:
    explicit QvLabel(const juce::String& name = {}, const juce::String& text = {});
    QvLabel(const juce::String& name, const juce::String& text, const juce::Drawable& tag, juce::Colour tagColour);

    void setTextLeftMargin(float margin);
    void setTextTopMargin(float margin);
    void setFontHeight(float height);
    void setQvFont(QvFont size);

    /// Draws a copy of `tag` behind the text, stretched to the text's width. Everything black in it is drawn in
    /// `colour`.
    void setBackgroundDrawable(const juce::Drawable& tag, juce::Colour colour);

    juce::Colour getColour(int colourId) const { return findColour(colourId); }

    /// Copies the label's colour `colourId` to the editor's colour `targetColourId`. Does nothing if neither the label
    /// nor its look specifies this colour.
    static void copyColourIfSpecified(juce::Label&, juce::TextEditor&, int colourId, int targetColourId);

    void resized() override {}
    juce::Font getLabelFont(juce::Label&) override { return getFont(); }
    void drawLabel(juce::Graphics&, juce::Label&) override;
    void drawTextEditorOutline(juce::Graphics&, int, int, juce::TextEditor&) override {}

protected:
    juce::TextEditor* createEditorComponent() override;
    void editorShown(juce::TextEditor*) override;

private:
    float textLeftMargin = 0, textTopMargin = 0;
    std::unique_ptr<juce::Drawable> backgroundDrawable;
};

} // namespace Sampler
