// The chord arranger's panel: its settings, and a row for each instrument that it can spread a chord over.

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
    /// One instrument, as it was when the row was made. Its name is the instrument's title.
    class QvArrangerInstrumentComponent : public juce::Component
    {
    public:
        QvArrangerInstrumentComponent(const juce::String& title, juce::String instrumentId,
                                      juce::Colour instrumentColour, int channel, int keyRangeLow, int keyRangeHigh);

        /// The name of the note that it plays; empty for none.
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

    /// A label over the buttons for a low, a middle and a high range.
    struct VoiceRange
    {
        explicit VoiceRange(const juce::String& voice);
        void setPosition(int x, int y);

        QvLabel label;
        std::array<QvViewSelectorButton, 3> buttons;
    };

    explicit QvMidiChordsArrangerComponent(const juce::String& name);

    void initChords(const juce::StringArray& names);

    /// The rows are in the order of their channels.
    Row& addInstrument(const juce::String& title, const juce::String& id, juce::Colour colour, int midiChannel,
                       int keyRangeLow, int keyRangeHigh);
    /// Leaves a gap until the next layout.
    void removeInstrument(const juce::String& id);
    const juce::OwnedArray<Row>& getRows() const { return rows; }

    /// The row shows `noteName` while its instrument plays.
    void setCurrentPlayingInstrument(const juce::String& id, bool isPlaying, const juce::String& noteName = {});
    /// The titles of the rows that show a note.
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
