#include "QvFrontend/Performance/Arranger/QvMidiChordsArrangerComponent.h"

#include "QvBackend/Processing/Midi/MIDIUtils.h"

namespace Sampler
{
namespace
{

using Panel = QvMidiChordsArrangerComponent;

constexpr int rowWidth = 130, rowHeight = 150, rowGap = 6;
constexpr int lineHeight = 24;

} // namespace

Panel::Row::QvArrangerInstrumentComponent(const juce::String& title, juce::String instrumentId,
                                          juce::Colour instrumentColour, int channel, int keyRangeLow, int keyRangeHigh)
    : Component(title),
      id(std::move(instrumentId)),
      midiChannel(channel),
      colour(instrumentColour),
      rangeText("Range: " + MIDIUtils::getNoteName(keyRangeLow) + " - " + MIDIUtils::getNoteName(keyRangeHigh))
{
    for (const auto& [button, text] :
         {std::pair{&activeButton, "Active"}, {&leadButton, "LEAD"}, {&bassButton, "BASS"}})
    {
        button->setButtonText(juce::translate(text));
        button->setClickingTogglesState(true);
        button->setColour(juce::TextButton::buttonColourId, {});
        button->setColour(juce::TextButton::buttonOnColourId, colour);
        button->setColour(juce::TextButton::textColourOffId, getQvColour(QvColours::light));
        button->setColour(juce::TextButton::textColourOnId, getQvColour(QvColours::light));
        addAndMakeVisible(button);
    }
    activeButton.setToggleState(true, juce::dontSendNotification);
    setSize(rowWidth, rowHeight);
}

void Panel::Row::setNoteText(const juce::String& text)
{
    if (std::exchange(noteText, text) != text)
        repaint();
}

juce::Rectangle<int> Panel::Row::getPart(float x, float y, float width, float height) const
{
    return {proportionOfWidth(x), proportionOfHeight(y), proportionOfWidth(width), proportionOfHeight(height)};
}

void Panel::Row::paint(juce::Graphics& g)
{
    const auto body = getPart(0, 0.12f, 1, 0.65f), noteBand = getPart(0, 0.77f, 1, 0.1188f);
    g.setColour(colour.withAlpha(noteText.isEmpty() ? juce::uint8{0x40} : juce::uint8{0x80}));
    g.fillRect(body);
    g.setColour(colour.withAlpha(juce::uint8{0x99}));
    g.fillRect(noteBand);

    g.setColour(getQvColour(QvColours::light));
    g.drawRect(body);
    g.setFont(getQvFont(QvFont::large));
    g.drawText(getName(), getPart(0, 0.12f, 1, 0.5f), juce::Justification::centred);
    g.setFont(getQvFont(QvFont::normal));
    g.drawText(noteText, noteBand, juce::Justification::centred);
    g.drawText(rangeText, getPart(0, 0.67f, 1, 0.0938f).withX(1), juce::Justification::centred);
}

void Panel::Row::resized()
{
    leadButton.setBounds(getPart(0, 0, 0.5f, 0.1125f));
    bassButton.setBounds(getPart(0.5f, 0, 0.5f, 0.1125f));
    activeButton.setBounds(getPart(0, 0.88f, 1, 0.12f));
}

Panel::VoiceRange::VoiceRange(const juce::String& voice)
    : label(voice + " Voice Settings Label", voice + " Voice Range:"),
      buttons{{{voice + " Low", juce::String("Low")},
               {voice + " Mid", juce::String("Mid")},
               {voice + " High", juce::String("High")}}}
{
}

void Panel::VoiceRange::setPosition(int x, int y)
{
    label.setBounds(x, y, 168, lineHeight);
    auto line = label.getBounds().translated(0, lineHeight);
    for (auto& button : buttons)
        button.setBounds(line.removeFromLeft(55));
}

Panel::QvMidiChordsArrangerComponent(const juce::String& name) : SelfStyled(name)
{
    retriggerButton.setLookAndFeel(&getOwnLook());
    addAndMakeVisible(retriggerButton);
    for (auto* range : {&bassRange, &leadRange})
        for (auto& button : range->buttons)
            addAndMakeVisible(button);
    instantChordDropdown.setLookAndFeel(&instantChordDropdown.getOwnLook());
    addAndMakeVisible(instantChordDropdown);
    for (auto* label : {&bassRange.label, &leadRange.label, &currentChordLabel})
    {
        label->setLookAndFeel(&getOwnLook());
        label->setJustificationType(juce::Justification::centred);
        addAndMakeVisible(label);
    }
    setSize(1000, 730);
}

void Panel::initChords(const juce::StringArray& names)
{
    instantChordDropdown.addItemList(names, 1);
}

Panel::Row& Panel::addInstrument(const juce::String& title, const juce::String& id, juce::Colour colour,
                                 int midiChannel, int keyRangeLow, int keyRangeHigh)
{
    const auto place = std::ranges::upper_bound(rows, midiChannel, {}, &Row::midiChannel) - rows.begin();
    auto& row = *rows.insert(static_cast<int>(place),
                             std::make_unique<Row>(title, id, colour, midiChannel, keyRangeLow, keyRangeHigh));
    addAndMakeVisible(row);
    layOutRows();
    return row;
}

void Panel::removeInstrument(const juce::String& id)
{
    if (const auto found = std::ranges::find(rows, id, &Row::id); found != rows.end())
        rows.removeObject(*found);
}

void Panel::setCurrentPlayingInstrument(const juce::String& id, bool isPlaying, const juce::String& noteName)
{
    for (auto* row : rows)
        if (row->id == id)
            row->setNoteText(isPlaying ? noteName : juce::String());
}

juce::StringArray Panel::getCurrentPlayingInstruments() const
{
    juce::StringArray titles;
    for (const auto* row : rows)
        if (row->getNoteText().isNotEmpty())
            titles.add(row->getName());
    return titles;
}

void Panel::paint(juce::Graphics& g)
{
    g.fillAll(juce::Colour(0xff1b1b1b));
}

void Panel::resized()
{
    const juce::Rectangle dropdown(getWidth() / 2 - 75, 12, 150, lineHeight);
    instantChordDropdown.setBounds(dropdown);
    currentChordLabel.setBounds(dropdown.withY(dropdown.getBottom() + 10));
    retriggerButton.setBounds(dropdown.withY(currentChordLabel.getBottom() + 10).withSizeKeepingCentre(84, 15));
    bassRange.setPosition(dropdown.getX() - 218, dropdown.getBottom());
    leadRange.setPosition(dropdown.getRight() + 50, dropdown.getBottom());
    layOutRows();
}

void Panel::layOutRows()
{
    juce::FlexBox box;
    box.flexWrap = juce::FlexBox::Wrap::wrap;
    box.justifyContent = juce::FlexBox::JustifyContent::center;
    box.alignContent = juce::FlexBox::AlignContent::center;
    for (auto* row : rows)
    {
        box.items.add(juce::FlexItem(rowWidth, rowHeight, *row));
        box.items.add(juce::FlexItem(rowGap, rowHeight + rowGap));
    }
    box.performLayout(getLocalBounds().withTrimmedLeft(29).withTrimmedRight(23).withTrimmedTop(104));
}

} // namespace Sampler
