// The keys of the on-screen keyboard. They show which notes are playable, which are key switches, and which are
// sounding. The user can play them with the mouse and the computer's keyboard.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"
#include "QvBackend/Processing/Midi/SamplerMidiKeyboardState.h"
#include "QvFrontend/Keyboard/QvKeyboardNoteImageGenerator.h"
#include "QvFrontend/Toolkit/Look/Palette.h"
#include "QvFrontend/Toolkit/Widgets/Visibility.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// Notifies its change listeners when the user scrolls to another key. The functions that mark a key ignore numbers
/// outside the range from 0 to 127.
///
/// While the component is visible, it receives the key presses of the whole window, even if another component has the
/// keyboard focus. Only text fields keep their key presses, so that typing doesn't play notes.
class QvKeyboardComponent : public juce::Component,
                            public SamplerMidiKeyboardStateListener,
                            public juce::ChangeBroadcaster,
                            public juce::Timer,
                            public juce::KeyListener
{
public:
    /// `keyboardState` must outlive the component.
    explicit QvKeyboardComponent(SamplerMidiKeyboardState& keyboardState);
    /// Ends the notes that are held with the mouse or the computer's keyboard.
    ~QvKeyboardComponent() override;

    // Layout of the keys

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
    /// Returns the left and the right edge of a key in pixels, measured from the left edge of note 0. Scrolling doesn't
    /// change the result.
    virtual juce::Range<float> getKeyPosition(int note, float whiteKeyWidth) const;
    /// Returns the left and the right edge of a key in the coordinates of this component.
    juce::Range<float> getKeyPos(int note) const;
    float getKeyStartPosition(int note) const { return getKeyPos(note).getStart(); }
    float getTotalKeyboardWidth() const { return getKeyPos(rangeEnd).getEnd(); }
    juce::Rectangle<float> getRectangleForKey(int note) const;

    /// These functions return the note at this position, or -1 if there is no key. `velocityThere` is set to a value
    /// between 0 at the upper end of the key and 1 at its lower end.
    int xyToNote(juce::Point<float> position, float& velocityThere);
    int getNoteAtPosition(juce::Point<float> position);

    /// Returns the range from the lowest to the highest of these notes. If `asNotes` is true, the result contains note
    /// numbers, otherwise pixels from the left edge of note 0. Returns an empty range if there are no notes.
    juce::Range<float> getPositiveRange(const KeySet& notes, bool asNotes) const;
    juce::Range<float> getPlayableRange() const { return getPositiveRange(playableNotes, false); }
    juce::Range<float> getKsRange() const { return getPositiveRange(ksNotes, false); }
    juce::Range<int> getPlayableMIDIRange() const { return getNoteRange(playableNotes); }
    juce::Range<int> getKsMIDIRange() const { return getNoteRange(ksNotes); }

    void resized() override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails& wheel) override;

    // Appearance of the keys

    void setNotePlayable(int note, bool isPlayable) { mark(playableNotes, note, isPlayable); }
    void resetPlayableNotes() { setMarks(playableNotes, {}); }
    /// `label` is stored, but not drawn.
    void setNoteKs(int note, bool isKeyswitch, const juce::String& label);
    void resetKSNotes();
    /// Marks a key that switches something other than articulations, such as the alternative release.
    void setOtherKs(int note, bool isSwitch) { mark(otherKsNotes, note, isSwitch); }
    void resetOtherKs();
    void setActiveKeyswitch(int note, bool isActive) { mark(activeKeyswitches, note, isActive); }
    void resetActiveKeyswitches() { setMarks(activeKeyswitches, {}); }
    void setKeyColour(int note, QvKeyboardKeyColor colour);
    /// Highlights these keys. The range bar uses this to show the effect of a drag before the user releases the mouse
    /// button.
    void setHighlightedKeys(const KeySet& notes) { setMarks(highlightedKeys, notes); }
    const KeySet& getHighlightedKeys() const { return highlightedKeys; }

    /// Selects the channels whose notes are shown. Bit 0 stands for channel 1.
    void setMidiChannelsToDisplay(int mask);
    void setOctaveForMiddleC(int octave) { octaveForMiddleC = octave; }
    /// Returns the name of the note if it is a C, and otherwise an empty string.
    virtual juce::String getWhiteNoteText(int note);
    virtual void drawUpDownButton(juce::Graphics& g, int width, int height, bool isMouseOver, bool isButtonDown,
                                  bool movesOctavesUp);
    void repaintNote(int note);

    void paint(juce::Graphics& g) override;
    void colourChanged() override { repaint(); }

    // Playing notes

    /// Limits the channel to the range from 1 to 16. If the channel changes, held notes end.
    void setMidiChannel(int channel);
    /// Sets the velocity for the computer's keyboard. If `useClickHeight` is true, the mouse plays softer notes towards
    /// the upper end of a key, and `newVelocity` at the lower end. Otherwise, the mouse always plays with the highest
    /// possible velocity.
    void setVelocity(float newVelocity, bool useClickHeight);
    /// Assigns a note to the computer key that types `key` on an American keyboard. The note number is 12 times the
    /// base octave, plus `offset`.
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

    /// These functions may be called on the audio thread. So they only set a flag, which the timer checks.
    void handleNoteOn(int, int, float) override { notesHaveChanged = true; }
    void handleNoteOff(int, int, float) override { notesHaveChanged = true; }

protected:
    virtual void drawWhiteNote(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed,
                               bool isUnderPointer, juce::Colour colour);
    virtual void drawBlackNote(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed,
                               bool isUnderPointer, juce::Colour colour);

    /// Return false to ignore the mouse press.
    virtual bool mouseDownOnKey(int, const juce::MouseEvent&) { return true; }
    virtual void mouseDraggedToKey(int, const juce::MouseEvent&) {}
    virtual void mouseUpOnKey(int, const juce::MouseEvent&) {}

private:
    /// The mouse pointer or a finger on a touch screen. `over` is the note under the pointer, and `held` is the note
    /// that it plays. -1 means none.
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
    /// Returns false if the keyboard is already at this position.
    bool storeLowestVisibleKey(float key);

    void mark(KeySet& marks, int note, bool isSet);
    void setMarks(KeySet& marks, const KeySet& notes);
    void paintKey(juce::Graphics& g, int note);
    void drawKeyImage(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed, bool isUnderPointer,
                      juce::Colour colour);
    void repaintChangedNotes();

    void listenToWindow(bool isVisible);
    /// `place` is the X11 key code of a computer key. Returns -1 if the key doesn't play a note.
    int getNoteOfKeyPress(int place) const;
    // pressComputerKey() and releaseComputerKey() return true if they have started or ended a note.
    bool pressComputerKey(int place);
    bool releaseComputerKey(int place);
    void releaseComputerKeysNoLongerHeld();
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
    /// True while a mouse button is held on the keys. The timer then checks which key is under the pointer, because the
    /// keys can scroll.
    bool tracksPointers = false;
    /// The computer keys that play notes. Maps the distance of a note from the lowest note of the base octave, in
    /// semitones, to the X11 key code of the computer key.
    std::map<int, int> keyPlaces;
    int keyPressBaseOctave = 6;
    /// The X11 key codes of all computer keys that are held down. Some of them may not play a note, for example if Ctrl
    /// was held too.
    std::bitset<256> computerKeysDown;
    KeySet notesHeldByKeyPresses;

    juce::Component::SafePointer<juce::Component> window;
    VisibilityWatcher visibility{*this, [this](bool isVisible) { listenToWindow(isVisible); }};
};

} // namespace Sampler
