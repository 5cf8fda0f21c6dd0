// The row of keys. It shows what plays, what switches and what sounds, and is played by mouse and computer keys.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"
#include "QvBackend/Processing/Midi/SamplerMidiKeyboardState.h"
#include "QvFrontend/Keyboard/QvKeyboardNoteImageGenerator.h"
#include "QvFrontend/Toolkit/Look/Palette.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Its change listeners hear when it has scrolled to another key. A number that is no key is marked nowhere.
///
/// While it is visible, it hears the computer's keys of its whole window, whatever has the focus there. A text field
/// keeps what is typed into it.
class QvKeyboardComponent : public juce::Component,
                            public SamplerMidiKeyboardStateListener,
                            public juce::ChangeBroadcaster,
                            public juce::Timer,
                            public juce::KeyListener
{
public:
    /// The state outlives it.
    explicit QvKeyboardComponent(SamplerMidiKeyboardState& keyboardState);
    /// Releases the notes that it holds.
    ~QvKeyboardComponent() override;

    // Geometry (QvKeyboardComponent.cpp)

    void setAvailableRange(int lowest, int highest);
    void setCanScroll(bool can) { changeLayout(canScroll, can); }
    void setKeyWidth(float width) { changeLayout(keyWidth, width); }
    void setBlackNoteLengthProportion(float share) { changeLayout(blackNoteLengthProportion, share); }
    void setBlackNoteWidthProportion(float share) { changeLayout(blackNoteWidthProportion, share); }
    void setLowestVisibleKey(int key) { setLowestVisibleKeyFloat(static_cast<float>(key)); }
    void setLowestVisibleKeyFloat(float key);
    int getLowestVisibleKey() const { return static_cast<int>(lowestVisibleKey); }

    float getKeyWidth() const { return keyWidth; }
    float getXOffset() const { return xOffset; }
    float getBlackNoteLength() const { return static_cast<float>(getHeight()) * blackNoteLengthProportion; }
    /// From the left edge of note 0, however the keys are scrolled.
    virtual juce::Range<float> getKeyPosition(int note, float whiteKeyWidth) const;
    /// In the component.
    juce::Range<float> getKeyPos(int note) const;
    float getKeyStartPosition(int note) const { return getKeyPos(note).getStart(); }
    float getTotalKeyboardWidth() const { return getKeyPos(rangeEnd).getEnd(); }
    juce::Rectangle<float> getRectangleForKey(int note) const;

    /// -1 for none. The velocity grows towards the key's front.
    int xyToNote(juce::Point<float> position, float& velocityThere);
    int getNoteAtPosition(juce::Point<float> position);

    /// From the lowest to the highest of the notes, as notes or as getKeyPosition() has it. (0, 0) without any.
    juce::Range<float> getPositiveRange(const KeySet& notes, bool asNotes) const;
    juce::Range<float> getPlayableRange() const { return getPositiveRange(playableNotes, false); }
    juce::Range<float> getKsRange() const { return getPositiveRange(ksNotes, false); }
    juce::Range<int> getPlayableMIDIRange() const { return getNoteRange(playableNotes); }
    juce::Range<int> getKsMIDIRange() const { return getNoteRange(ksNotes); }

    void resized() override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails& wheel) override;

    // Marks and painting (QvKeyboardComponent.painting.cpp)

    void setNotePlayable(int note, bool isPlayable) { mark(playableNotes, note, isPlayable); }
    void resetPlayableNotes() { setMarks(playableNotes, {}); }
    /// The label is kept, and not drawn.
    void setNoteKs(int note, bool isKeyswitch, const juce::String& label);
    void resetKSNotes();
    /// For the keys that switch something other than articulations.
    void setOtherKs(int note, bool isSwitch) { mark(otherKsNotes, note, isSwitch); }
    void resetOtherKs();
    void setActiveKeyswitch(int note, bool isActive) { mark(activeKeyswitches, note, isActive); }
    void resetActiveKeyswitches() { setMarks(activeKeyswitches, {}); }
    void setKeyColour(int note, QvKeyboardKeyColor colour);
    /// The keys that a gesture on the range bar would change.
    void setHighlightedKeys(const KeySet& notes) { setMarks(highlightedKeys, notes); }
    const KeySet& getHighlightedKeys() const { return highlightedKeys; }

    /// Bit 0 is channel 1.
    void setMidiChannelsToDisplay(int mask);
    void setOctaveForMiddleC(int octave) { octaveForMiddleC = octave; }
    /// The name of a C; empty for other notes.
    virtual juce::String getWhiteNoteText(int note);
    virtual void drawUpDownButton(juce::Graphics& g, int width, int height, bool isMouseOver, bool isButtonDown,
                                  bool movesOctavesUp);
    void repaintNote(int note);

    void paint(juce::Graphics& g) override;
    void colourChanged() override { repaint(); }

    // Playing (QvKeyboardComponent.playing.cpp)

    /// Limited to 1 to 16. A change releases the notes that are held.
    void setMidiChannel(int channel);
    /// Without the click's height the mouse plays at full velocity.
    void setVelocity(float newVelocity, bool useClickHeight);
    /// The key where an American keyboard has this character plays 12 times the base octave plus the offset.
    void setKeyPressForNote(const juce::KeyPress& key, int offset);
    void removeKeyPressForNote(int offset) { keyPlaces.erase(offset); }
    void clearKeyMappings();
    void setKeyPressBaseOctave(int octave) { keyPressBaseOctave = octave; }
    void resetAnyKeysInUse();

    void mouseMove(const juce::MouseEvent& event) override;
    void mouseEnter(const juce::MouseEvent& event) override { updateNoteUnderMouse(event, false); }
    void mouseExit(const juce::MouseEvent& event) override { updateNoteUnderMouse(event, false); }
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    using Component::keyPressed;
    using Component::keyStateChanged;
    bool keyStateChanged(bool isKeyDown, Component*) override;
    bool keyPressed(const juce::KeyPress& key, Component*) override;
    void timerCallback() override;

    /// Audio thread: no locks, no allocation.
    void handleNoteOn(int, int, float) override { notesHaveChanged = true; }
    void handleNoteOff(int, int, float) override { notesHaveChanged = true; }

protected:
    virtual void drawWhiteNote(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed,
                               bool isUnderPointer, juce::Colour colour);
    virtual void drawBlackNote(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed,
                               bool isUnderPointer, juce::Colour colour);

    /// False refuses the press.
    virtual bool mouseDownOnKey(int, const juce::MouseEvent&) { return true; }
    virtual void mouseDraggedToKey(int, const juce::MouseEvent&) {}
    virtual void mouseUpOnKey(int, const juce::MouseEvent&) {}

private:
    /// Notes, or -1.
    struct Pointer
    {
        int over = -1, held = -1;
    };

    template <typename Value>
    void changeLayout(Value& setting, Value value)
    {
        if (std::exchange(setting, value) != value)
            resized();
    }

    static juce::Range<int> getNoteRange(const KeySet& notes);
    int remappedXYToNote(juce::Point<float> position, float& velocityThere) const;
    /// False when that is the lowest already.
    bool storeLowestVisibleKey(float key);

    void mark(KeySet& marks, int note, bool isSet);
    void setMarks(KeySet& marks, const KeySet& notes);
    void paintKey(juce::Graphics& g, int note);
    void drawKeyImage(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed, bool isUnderPointer,
                      juce::Colour colour);
    void repaintChangedNotes();

    void listenToWindow(bool isVisible);
    /// -1 when the key at this place plays none.
    int getNoteOfKeyPress(int place) const;
    // Whether a note has changed.
    bool beginKeyPress(int place);
    bool liftKeyPress(int place);
    void liftReleasedKeyPresses();
    void updateNoteUnderMouse(const juce::MouseEvent& event, bool isDown);
    void updateNoteUnderMouse(juce::Point<float> position, bool isDown, int pointerIndex);
    void release(Pointer& pointer, float releaseVelocity);
    bool isAnyPointer(int Pointer::*relation, int note) const;

    SamplerMidiKeyboardState& state;
    std::atomic<bool> notesHaveChanged = true;

    float keyWidth = 15.0f;
    float blackNoteLengthProportion = 0.625f, blackNoteWidthProportion = 0.6f;
    int rangeStart = 0, rangeEnd = numberOfKeys - 1;
    float lowestVisibleKey = 48.0f;
    float xOffset = 0.0f;
    bool canScroll = true;

    KeySet playableNotes, ksNotes, otherKsNotes, activeKeyswitches, highlightedKeys, keysDrawnDown;
    std::array<QvKeyboardKeyColor, numberOfKeys> keyColours;
    std::map<int, juce::String> ksLabels;
    int displayChannelMask = 0xffff;
    int octaveForMiddleC = 3;
    QvKeyboardNoteImageGenerator whiteKeyImages{false}, blackKeyImages{true};

    int midiChannel = 1;
    float velocity = 1.0f;
    bool usesClickHeight = true;
    std::array<Pointer, 32> pointers;
    /// While a press lasts, so that its note follows keys that scroll under it.
    bool tracksPointers = false;
    /// By their offsets.
    std::map<int, int> keyPlaces;
    int keyPressBaseOctave = 6;
    /// By their places. Some of those that are down hold no note: they were pressed elsewhere, or with Ctrl.
    std::bitset<256> computerKeysDown;
    KeySet notesHeldByKeyPresses;

    juce::Component::SafePointer<juce::Component> window;
    VisibilityWatcher visibility{*this, [this](bool isVisible) { listenToWindow(isVisible); }};
};

} // namespace Sampler
