// The part of QvKeyboardComponent that marks and paints the keys.

#include "QvFrontend/Keyboard/QvKeyboardComponent.h"

#include "QvFrontend/Keyboard/KeyGeometry.h"

namespace Sampler
{

namespace
{

using KeyState = QvKeyboardNoteImageGenerator::State;

const juce::Colour background(0xff0c0c0c);

} // namespace

// Changes a copy of the set and hands it to setMarks(), which can then compare the old and the new
// marks and repaint only if they differ.
void QvKeyboardComponent::mark(KeySet& marks, int note, bool isSet)
{
    if (isKey(note))
        setMarks(marks, KeySet(marks).set(static_cast<std::size_t>(note), isSet));
}

void QvKeyboardComponent::setMarks(KeySet& marks, const KeySet& notes)
{
    if (std::exchange(marks, notes) != notes)
        repaint();
}

// Stores the label and repaints even if nothing has changed. The colour follows `isKeyswitch`, so
// passing false also removes a colour that was set with setKeyColour().
void QvKeyboardComponent::setNoteKs(int note, bool isKeyswitch, const juce::String& label)
{
    if (!isKey(note))
        return;
    setKeyColour(note, isKeyswitch ? QvKeyboardKeyColor::keySwitch : QvKeyboardKeyColor::ordinary);
    ksNotes[note] = isKeyswitch;
    ksLabels[note] = label;
    repaint();
}

void QvKeyboardComponent::resetKSNotes()
{
    keyColours.fill(QvKeyboardKeyColor::ordinary);
    ksNotes.reset();
    ksLabels.clear();
    repaint();
}

void QvKeyboardComponent::resetOtherKs()
{
    // Both kinds of key switches share `keyColours`. This therefore also clears the colours of the
    // articulation key switches, although their marks in `ksNotes` stay. Callers must reset first
    // and set the colours afterwards.
    keyColours.fill(QvKeyboardKeyColor::ordinary);
    otherKsNotes.reset();
    repaint();
}

// Doesn't repaint. The new colour appears when the key is next painted, so a caller that needs it
// at once has to repaint, as setNoteKs() does.
void QvKeyboardComponent::setKeyColour(int note, QvKeyboardKeyColor colour)
{
    if (isKey(note))
        keyColours[note] = colour;
}

void QvKeyboardComponent::setMidiChannelsToDisplay(int mask)
{
    displayChannelMask = mask;
    // Other keys may count as pressed under the new mask. The flag makes the next timer callback
    // compare them all, just as after a note event.
    notesHaveChanged = true;
}

juce::String QvKeyboardComponent::getWhiteNoteText(int note)
{
    return note % 12 == 0 ? juce::MidiMessage::getMidiNoteName(note, true, true, octaveForMiddleC) : juce::String();
}

void QvKeyboardComponent::drawUpDownButton(juce::Graphics& g, int width, int height, bool isMouseOver,
                                           bool isButtonDown, bool movesOctavesUp)
{
    constexpr int backgroundColourId = 0x1005006, arrowColourId = 0x1005007;
    // The arrow is built in a unit square and scaled to the button later. With a base at 0 its tip
    // is at 1, so it points to the right for higher octaves. With a base at 1 it points to the
    // left.
    const float base = movesOctavesUp ? 0.0f : 1.0f;
    juce::Path arrow;
    arrow.addTriangle(base, 0.0f, base, 1.0f, 1.0f - base, 0.5f);

    g.fillAll(findColour(backgroundColourId));
    g.setColour(findColour(arrowColourId).withAlpha(isButtonDown ? 1.0f : isMouseOver ? 0.6f : 0.4f));
    g.fillPath(arrow, arrow.getTransformToScaleToFit(juce::Rectangle(width, height).reduced(1).toFloat(), true));
}

// Ignores notes outside the available range. That includes -1, so callers can pass a pointer's
// note without checking whether there is one.
void QvKeyboardComponent::repaintNote(int note)
{
    if (note >= rangeStart && note <= rangeEnd)
        repaint(getRectangleForKey(note).getSmallestIntegerContainer());
}

void QvKeyboardComponent::repaintChangedNotes()
{
    for (int note = rangeStart; note <= rangeEnd; ++note)
        if (keysDrawnDown[note] != state.isNoteOnForChannels(displayChannelMask, note))
        {
            // Flip the stored state together with the repaint request, because paintKey() draws
            // from it. A key that hasn't changed costs no repaint.
            keysDrawnDown[note].flip();
            repaintNote(note);
        }
}

void QvKeyboardComponent::paint(juce::Graphics& g)
{
    g.fillAll(background);
    // The images of the keys consist of lines and plain areas, so smooth resampling would only blur them.
    g.setImageResamplingQuality(juce::Graphics::lowResamplingQuality);
    // White keys are painted first, because the black keys lie on top of them. The search in
    // remappedXYToNote() goes the other way round for the same reason.
    for (const bool black : {false, true})
        for (int note = rangeStart; note <= rangeEnd; ++note)
            if (KeyGeometry::isBlack(note) == black)
                paintKey(g, note);
}

// The drawing functions are virtual, and a call through a member pointer still reaches the
// override of a derived class.
void QvKeyboardComponent::paintKey(juce::Graphics& g, int note)
{
    const auto area = getRectangleForKey(note);
    if (!g.clipRegionIntersects(area.getSmallestIntegerContainer()))
        return;

    const bool isBlack = KeyGeometry::isBlack(note);
    // A highlight replaces the usual look: the key shows neither its pressed state nor its own
    // colour, and the virtual drawing functions aren't called. The image is always the one for a
    // key in use, even if the key isn't playable yet.
    if (highlightedKeys[note])
    {
        const auto colour = !isBlack && playableNotes[note] ? background : juce::Colour(0xff4d4d4d);
        g.drawImage((isBlack ? blackKeyImages : whiteKeyImages).getKeyImage(true, KeyState::underPointer, colour),
                    area);
        return;
    }
    // Draw the state in `keysDrawnDown`, even if the note has started or ended since the last timer callback.
    // `keysDrawnDown` must always match what the user sees, because the timer only repaints keys that differ from it.
    const auto draw = isBlack ? &QvKeyboardComponent::drawBlackNote : &QvKeyboardComponent::drawWhiteNote;
    (this->*draw)(note, g, area, keysDrawnDown[note], isAnyPointer(&Pointer::over, note),
                  juce::Colour(static_cast<juce::uint32>(keyColours[note])));
}

void QvKeyboardComponent::drawWhiteNote(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed,
                                        bool isUnderPointer, juce::Colour colour)
{
    // An active key switch keeps its hue and only gets darker. darker(0.4f) divides each colour
    // channel by 1.4, and the 0.6f for black keys divides it by 1.6.
    drawKeyImage(note, g, area, isPressed, isUnderPointer, activeKeyswitches[note] ? colour.darker(0.4f) : colour);
}

void QvKeyboardComponent::drawBlackNote(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed,
                                        bool isUnderPointer, juce::Colour colour)
{
    drawKeyImage(note, g, area, isPressed, isUnderPointer, activeKeyswitches[note] ? colour.darker(0.6f) : colour);
}

void QvKeyboardComponent::drawKeyImage(int note, juce::Graphics& g, juce::Rectangle<float> area, bool isPressed,
                                       bool isUnderPointer, juce::Colour colour)
{
    const bool inUse = playableNotes[note] || ksNotes[note] || otherKsNotes[note];
    // Pressed wins over under the pointer, so a key that is played with the mouse looks pressed.
    const auto keyState = isPressed ? KeyState::pressed : isUnderPointer ? KeyState::underPointer : KeyState::normal;
    auto& images = KeyGeometry::isBlack(note) ? blackKeyImages : whiteKeyImages;
    g.drawImage(images.getKeyImage(inUse, keyState, colour), area);
}

} // namespace Sampler
