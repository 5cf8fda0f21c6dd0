#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

QvLabel::QvLabel(const juce::String& name, const juce::String& text) : SelfStyled(name, text)
{
    setQvFont(QvFont::large);
}

QvLabel::QvLabel(const juce::String& name, const juce::String& text, const juce::Drawable& tag, juce::Colour tagColour)
    : QvLabel(name, text)
{
    setBackgroundDrawable(tag, tagColour);
}

void QvLabel::setTextLeftMargin(float margin)
{
    textLeftMargin = margin;
    repaint();
}

void QvLabel::setTextTopMargin(float margin)
{
    textTopMargin = margin;
    repaint();
}

void QvLabel::setFontHeight(float height)
{
    setFont(getFont().withHeight(height));
}

void QvLabel::setQvFont(QvFont size)
{
    setFont(getQvFont(size));
}

void QvLabel::setBackgroundDrawable(const juce::Drawable& tag, juce::Colour colour)
{
    backgroundDrawable = tag.createCopy();
    backgroundDrawable->replaceColour(juce::Colours::black, colour);
}

void QvLabel::copyColourIfSpecified(juce::Label& label, juce::TextEditor& textEditor, int colourId, int targetColourId)
{
    if (label.isColourSpecified(colourId) || label.getLookAndFeel().isColourSpecified(colourId))
        textEditor.setColour(targetColourId, label.findColour(colourId));
}

void QvLabel::drawLabel(juce::Graphics& graphics, juce::Label&)
{
    graphics.fillAll(findColour(backgroundColourId));

    const auto bounds = getLocalBounds().toFloat();
    auto textFont = getFont().withHorizontalScale(1);
    if (backgroundDrawable)
    {
        textFont = textFont.withHorizontalScale(0.93f).italicised();
        const auto tag = bounds.withWidth(textFont.getStringWidthFloat(getText()) + 10).withTrimmedBottom(2);
        backgroundDrawable->drawWithin(graphics, tag, juce::RectanglePlacement::stretchToFit, 1);
    }

    if (auto* textEditor = getCurrentTextEditor())
    {
        // Set the font only if it has changed, because setFont() makes the editor and this label repaint themselves
        // again.
        if (textEditor->getFont() != textFont)
            textEditor->setFont(textFont);
        return;
    }

    const auto area = bounds.withLeft(textLeftMargin).withTop(textTopMargin);
    if (area.isEmpty())
        return;
    graphics.setColour(findColour(textColourId));
    graphics.setFont(textFont);
    graphics.drawText(getText(), area, getJustificationType(), true);
}

juce::TextEditor* QvLabel::createEditorComponent()
{
    auto textEditor = std::make_unique<juce::TextEditor>(getName());
    textEditor->applyFontToAllText(getFont());
    textEditor->setJustification(getJustificationType());
    // Remove the border, so that the text doesn't move when the editor opens.
    textEditor->setBorder({});
    textEditor->setIndents(juce::roundToInt(textLeftMargin), textEditor->getTopIndent());
    copyAllExplicitColoursTo(*textEditor);

    for (const int id : {juce::TextEditor::backgroundColourId, juce::TextEditor::focusedOutlineColourId,
                         juce::TextEditor::outlineColourId, juce::TextEditor::shadowColourId})
        textEditor->setColour(id, getQvColour(QvColours::transparent));
    textEditor->setColour(juce::TextEditor::highlightColourId, getQvColour(QvColours::light));
    textEditor->setColour(juce::TextEditor::highlightedTextColourId, getQvColour(QvColours::black));
    textEditor->setColour(juce::TextEditor::textColourId, findColour(textColourId));
    textEditor->setColour(juce::CaretComponent::caretColourId, juce::Colour(0xff6e6e6e));
    return textEditor.release();
}

void QvLabel::editorShown(juce::TextEditor* textEditor)
{
    // Set the bounds here and not in createEditorComponent(), because juce::Label changes the size of a new editor.
    textEditor->setBounds(getLocalBounds().withY(-1));
    // The caret is still where it was before the size changed. Changing the selection moves it to the right place.
    const auto selected = textEditor->getHighlightedRegion();
    textEditor->setHighlightedRegion({});
    textEditor->setHighlightedRegion(selected);
    Label::editorShown(textEditor);
}

} // namespace Sampler
