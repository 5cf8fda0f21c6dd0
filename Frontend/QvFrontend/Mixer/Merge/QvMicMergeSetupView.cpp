#include "QvFrontend/Mixer/Merge/QvMicMergeSetupView.h"

#include "QvBackend/Processing/Merging/MergePaths.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{

QvMicMergeSetupView::QvMicMergeSetupView() : SelfStyled("Mic Merge Setup Dialog View")
{
    const auto silver = getQvColour(QvColours::silver), black = getQvColour(QvColours::black);
    for (auto* button : {&startMicMergingButton, &cancelButton})
        addAndMakeVisible(button);

    nameLabel.setTextLeftMargin(5);
    nameLabel.setColour(juce::Label::backgroundColourId, silver);
    nameLabel.setColour(juce::Label::textColourId, black);
    addAndMakeVisible(nameLabel);

    using Editor = juce::TextEditor;
    nameEditor.setScrollbarsShown(false);
    nameEditor.setPopupMenuEnabled(false);
    nameEditor.setInputRestrictions(40, std::string(MicMerging::micNameCharacters));
    nameEditor.setColour(Editor::backgroundColourId, silver);
    for (const int id : {Editor::textColourId, Editor::highlightedTextColourId})
        nameEditor.setColour(id, black);
    nameEditor.setColour(juce::CaretComponent::caretColourId, black);
    for (const int id : {Editor::outlineColourId, Editor::focusedOutlineColourId})
        nameEditor.setColour(id, getQvColour(QvColours::transparent));
    nameEditor.setFont(getQvFont(QvFont::small));
    nameEditor.setJustification(juce::Justification::centredLeft);
    nameEditor.setBorder({});
    nameEditor.setIndents(4, 0);
    nameEditor.setText("Custom 1");
    addAndMakeVisible(nameEditor);

    doubleMicNameLabel.setColour(juce::Label::textColourId, getQvStyleSheetColour(QvStyleSheetColors::red));
    addChildComponent(doubleMicNameLabel);
    setSize(450, 200);
}

void QvMicMergeSetupView::paint(juce::Graphics& graphics)
{
    graphics.fillAll(getQvColour(QvColours::light));
    drawTextLine(graphics, "Mic Merge Setup", QvFont::heading, QvColours::black, {100, 10, 200, 30});
    graphics.setFont(getQvFont(QvFont::large));
    graphics.drawText("Please enter a name for your new mic position", 100, 50, 360, 30,
                      juce::Justification::centredLeft);
}

void QvMicMergeSetupView::resized()
{
    nameLabel.setBounds(27, 109, 90, 17);
    nameEditor.setBounds(100, 109, 334, 17);
    doubleMicNameLabel.setBounds(nameEditor.getBounds().withY(129));
    const int centre = getX() + getWidth() / 2;
    startMicMergingButton.setBounds(centre - 109, 168, 110, 20);
    cancelButton.setBounds(centre + 9, 168, 110, 20);
}

} // namespace Sampler
