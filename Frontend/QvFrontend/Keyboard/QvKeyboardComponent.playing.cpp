// The part of QvKeyboardComponent that plays notes with the mouse and the computer's keyboard.

#include "QvFrontend/Keyboard/QvKeyboardComponent.h"

#include "QvFrontend/Keyboard/ComputerKeys.h"

namespace Sampler
{

void QvKeyboardComponent::setMidiChannel(int channel)
{
    const int limited = std::clamp(channel, 1, 16);
    if (limited == midiChannel)
        return;
    // The held notes must end before the channel changes, because their note-offs are sent on
    // `midiChannel`. On the new channel, they wouldn't match the note-ons.
    resetAnyKeysInUse();
    midiChannel = limited;
}

void QvKeyboardComponent::setVelocity(float newVelocity, bool useClickHeight)
{
    velocity = std::clamp(newVelocity, 0.0f, 1.0f);
    usesClickHeight = useClickHeight;
}

void QvKeyboardComponent::setKeyPressForNote(const juce::KeyPress& key, int offset)
{
    // A second call for the same offset replaces its computer key. If one computer key has several
    // offsets, getNoteOfKeyPress() finds the lowest, because the map is sorted by offset.
    keyPlaces.insert_or_assign(offset, getPlaceOfCharacter(key.getKeyCode()));
}

void QvKeyboardComponent::clearKeyMappings()
{
    // End the notes while the mappings still exist. Without them, releaseComputerKey() couldn't
    // find the note of a released key.
    resetAnyKeysInUse();
    keyPlaces.clear();
}

void QvKeyboardComponent::resetAnyKeysInUse()
{
    for (int note = numberOfKeys - 1; note >= 0; --note)
        if (notesHeldByKeyPresses[note])
            state.noteOff(midiChannel, note, 0.0f);
    // `computerKeysDown` stays as it is, so a key that the user is still holding doesn't start its
    // note again when it repeats.
    notesHeldByKeyPresses.reset();

    for (auto& pointer : pointers)
    {
        release(pointer, 0.0f);
        repaintNote(std::exchange(pointer.over, -1));
    }
}

void QvKeyboardComponent::mouseMove(const juce::MouseEvent& event)
{
    updateNoteUnderMouse(event, false);
    tracksPointers = false;
}

void QvKeyboardComponent::mouseDown(const juce::MouseEvent& event)
{
    const int note = getNoteAtPosition(event.position);
    // A derived class can refuse the press here, before the note starts.
    if (note < 0 || !mouseDownOnKey(note, event))
        return;
    updateNoteUnderMouse(event, true);
    tracksPointers = true;
}

void QvKeyboardComponent::mouseDrag(const juce::MouseEvent& event)
{
    if (const int note = getNoteAtPosition(event.position); note >= 0)
        mouseDraggedToKey(note, event);
    updateNoteUnderMouse(event, true);
}

void QvKeyboardComponent::mouseUp(const juce::MouseEvent& event)
{
    // Treats the pointer as no longer pressed, which ends its note before mouseUpOnKey() is
    // called.
    mouseMove(event);
    if (const int note = getNoteAtPosition(event.position); note >= 0)
        mouseUpOnKey(note, event);
}

void QvKeyboardComponent::listenToWindow(bool isVisible)
{
    constexpr int tickMs = 50;
    // Leave the old window first, because the component may have moved to another one. The timer
    // isn't stopped when the component is hidden: it still has to end notes whose computer keys
    // are released later.
    if (window != nullptr)
        window->removeKeyListener(this);
    window = isVisible ? getTopLevelComponent() : nullptr;
    if (window == nullptr)
        return;
    window->addKeyListener(this);
    startTimer(tickMs);
    // The user may already be holding computer keys. Mark them as down, so that they don't start notes when they
    // repeat.
    releaseComputerKeysNoLongerHeld();
    // Add to the set instead of replacing it. A key released since the previous line must stay
    // marked, or the timer would never end its note.
    computerKeysDown |= getHeldKeys();
}

int QvKeyboardComponent::getNoteOfKeyPress(int place) const
{
    const auto key = std::ranges::find(keyPlaces, place, &std::pair<const int, int>::second);
    // With the base octave 6, the offset 4 gives note 76. With the base octave 10, the offset 8
    // gives 128, which is no key, so the result is -1.
    const int note = key != keyPlaces.end() ? 12 * keyPressBaseOctave + key->first : -1;
    return isKey(note) ? note : -1;
}

bool QvKeyboardComponent::keyStateChanged(bool isKeyDown, Component*)
{
    const int place = getPlaceOfKeyEvent();
    return isKeyDown ? pressComputerKey(place) : releaseComputerKey(place);
}

bool QvKeyboardComponent::pressComputerKey(int place)
{
    const int note = getNoteOfKeyPress(place);
    const bool isRepeated = computerKeysDown[place];
    // Mark the key before deciding whether it plays. If it was pressed together with Ctrl and Ctrl
    // is released first, its repetitions then still count as repeated and start no note. `place`
    // must be below 256, the size of the set.
    computerKeysDown.set(place);
    if (note < 0 || isRepeated || juce::ModifierKeys::currentModifiers.isAnyModifierKeyDown() ||
        isCurrentlyBlockedByAnotherModalComponent())
        return false;
    notesHeldByKeyPresses.set(note);
    state.noteOn(midiChannel, note, velocity);
    return true;
}

bool QvKeyboardComponent::releaseComputerKey(int place)
{
    const int note = getNoteOfKeyPress(place);
    computerKeysDown.reset(place);
    // The press may have been rejected, for example because of a modifier key. Then there is no
    // note to end, and other listeners may handle the release.
    if (note < 0 || !notesHeldByKeyPresses[note])
        return false;
    notesHeldByKeyPresses.reset(note);
    state.noteOff(midiChannel, note, 0.0f);
    return true;
}

void QvKeyboardComponent::releaseComputerKeysNoLongerHeld()
{
    // The timer calls this on every tick, so the X server is only asked while a key is marked as
    // down.
    if (computerKeysDown.none())
        return;
    const auto released = computerKeysDown & ~getHeldKeys();
    for (int place = 0; place < std::ssize(released); ++place)
        if (released[place])
            releaseComputerKey(place);
}

bool QvKeyboardComponent::keyPressed(const juce::KeyPress& key, Component*)
{
    // Plays nothing, because keyStateChanged() has already done that. Returning true only keeps
    // the key press from being handled elsewhere, and this includes repetitions.
    return !key.getModifiers().isAnyModifierKeyDown() && getNoteOfKeyPress(getPlaceOfKeyEvent()) >= 0;
}

void QvKeyboardComponent::timerCallback()
{
    // If a key was released in another window, this component wasn't notified. So check which keys are still held.
    releaseComputerKeysNoLongerHeld();
    // Checked after the releases above, so a hidden component keeps its timer exactly until the
    // last note held by a computer key has ended.
    if (window == nullptr && notesHeldByKeyPresses.none())
        return stopTimer();
    // The flag is cleared before the notes are read. A note that changes during the comparison
    // sets it again and is handled on the next tick.
    if (notesHaveChanged.exchange(false))
        repaintChangedNotes();
    if (!tracksPointers)
        return;
    for (const auto& source : juce::Desktop::getInstance().getMouseSources())
        if (source.getComponentUnderMouse() == this)
            updateNoteUnderMouse(getLocalPoint(nullptr, source.getScreenPosition()), source.isDragging(),
                                 source.getIndex());
}

void QvKeyboardComponent::updateNoteUnderMouse(const juce::MouseEvent& event, bool isDown)
{
    updateNoteUnderMouse(event.getEventRelativeTo(this).position, isDown, event.source.getIndex());
}

// Moves a pointer to the key at this position and starts or ends notes accordingly. With click
// height, a press halfway down a key at a velocity of 0.8 plays 0.4, and one at the very top plays
// 1/127.
void QvKeyboardComponent::updateNoteUnderMouse(juce::Point<float> position, bool isDown, int pointerIndex)
{
    if (!juce::isPositiveAndBelow(pointerIndex, pointers.size()))
        return;
    auto& pointer = pointers[pointerIndex];
    float velocityThere = 0.0f;
    const int note = xyToNote(position, velocityThere);
    // The velocity must not be 0, because a note-on with velocity 0 is a note-off in MIDI.
    const float noteVelocity = usesClickHeight ? std::max(velocityThere * velocity, 1.0f / 127.0f) : 1.0f;

    if (note != pointer.over)
    {
        repaintNote(std::exchange(pointer.over, note));
        repaintNote(note);
    }
    // The pointer is still on the key that it plays, so the note must not start again with each
    // small movement.
    if (isDown && note == pointer.held)
        return;
    release(pointer, noteVelocity);
    if (isDown && note >= 0)
    {
        // Another finger may already hold this note. It then starts only once, and release() ends
        // it only when the last finger has left it.
        if (!isAnyPointer(&Pointer::held, note))
            state.noteOn(midiChannel, note, noteVelocity);
        pointer.held = note;
    }
}

void QvKeyboardComponent::release(Pointer& pointer, float releaseVelocity)
{
    // Clear `held` before searching, or the pointer would find itself and the note would never
    // end.
    const int note = std::exchange(pointer.held, -1);
    if (note >= 0 && !isAnyPointer(&Pointer::held, note))
        state.noteOff(midiChannel, note, releaseVelocity);
}

bool QvKeyboardComponent::isAnyPointer(int Pointer::*relation, int note) const
{
    return std::ranges::find(pointers, note, relation) != pointers.end();
}

} // namespace Sampler
