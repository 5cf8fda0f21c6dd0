// The panel of the chord arranger, which distributes the notes of a chord among several instruments. The panel has a
// row for each of these instruments.

#pragma once

#include "QvFrontend/Toolkit/Look/ButtonLooks.h"
#include "QvFrontend/Toolkit/Widgets/QvComboBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"
#include "QvFrontend/Toolkit/Widgets/QvViewSelectorButton.h"

namespace Sampler
{

class QvMidiChordsArrangerComponent : public SelfStyled<juce::Component, QvRoundCheckBoxLF, OwnLook::notInstalled>
{
public:
    /// The row of one instrument. If the instrument changes later, the row isn't updated. The name of this component is
    /// the title of the instrument.
    class QvArrangerInstrumentComponent : public juce::Component
    {
    public:
        QvArrangerInstrumentComponent(const juce::String& title, juce::String instrumentId,
                                      juce::Colour instrumentColour, int channel, int keyRangeLow, int keyRangeHigh);

        /// Shows the name of the note that the instrument is playing. An empty text means that it isn't playing.
        void setNoteText(const juce::String& text);
        const juce::String& getNoteText() const { return noteText; }

        void paint(juce::Graphics&) override;
        void resized() override;

        const juce::String id;
        const int midiChannel;
        juce::TextButton activeButton{"activeButton"}, leadButton{"leadButton"}, bassButton{"bassButton"};

    private:
        juce::Rectangle<int> getPart(float x, float y, float width, float height) const;

        const juce::Colour colour;
        const juce::String rangeText;
        juce::String noteText;
    };

    using Row = QvArrangerInstrumentComponent;

    /// A label with three buttons below it, for a low, a middle and a high range.
    struct VoiceRange
    {
        explicit VoiceRange(const juce::String& voice);
        void setPosition(int x, int y);

        QvLabel label;
        std::array<QvViewSelectorButton, 3> buttons;
    };

    explicit QvMidiChordsArrangerComponent(const juce::String& name);

    void initChords(const juce::StringArray& names);

    /// Adds a row. The rows are sorted by MIDI channel.
    Row& addInstrument(const juce::String& title, const juce::String& id, juce::Colour colour, int midiChannel,
                       int keyRangeLow, int keyRangeHigh);
    /// Removes the instrument's row. This leaves a gap until the rows are arranged again.
    void removeInstrument(const juce::String& id);
    const juce::OwnedArray<Row>& getRows() const { return rows; }

    /// Shows `noteName` in the instrument's row, or nothing if `isPlaying` is false.
    void setCurrentPlayingInstrument(const juce::String& id, bool isPlaying, const juce::String& noteName = {});
    /// Returns the titles of the instruments that are playing a note.
    juce::StringArray getCurrentPlayingInstruments() const;

    void paint(juce::Graphics&) override;
    void resized() override;

    juce::ToggleButton retriggerButton{"Retrigger"};
    VoiceRange bassRange{"Bass"}, leadRange{"Lead"};
    QvLabel currentChordLabel{"Current Chord Label"};
    QvComboBox instantChordDropdown{"Instant Chord Dropdown"};

private:
    void layOutRows();

    juce::OwnedArray<Row> rows;
};

} // namespace Sampler
