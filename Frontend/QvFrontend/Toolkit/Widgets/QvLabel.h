// The editor's text label: one line in the label's own font, without border or outline.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

namespace Sampler
{

/// It starts in QvFont::large. A disabled label looks like an enabled one.
class QvLabel : public SelfStyled<juce::Label>
{
public:
    explicit QvLabel(const juce::String& name = {}, const juce::String& text = {});
    QvLabel(const juce::String& name, const juce::String& text, const juce::Drawable& tag, juce::Colour tagColour);

    void setTextLeftMargin(float margin);
    void setTextTopMargin(float margin);
    void setFontHeight(float height);
    void setQvFont(QvFont size);

    /// A copy of `tag`, with `colour` in place of black, is stretched behind the text.
    void setBackgroundDrawable(const juce::Drawable& tag, juce::Colour colour);

    juce::Colour getColour(int colourId) const { return findColour(colourId); }

    /// Gives the editor the label's colour, if the label or its look has one of that id.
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
