/*
 * Lays out the keys, scrolls them and finds the key at a position. The layout depends on the range
 * of keys, their width and the lowest visible key. After one of these changes, resized() must run,
 * because it derives `xOffset`, the scroll distance in pixels that getKeyPos() subtracts. Painting
 * and mouse input both go through getRectangleForKey(), so a click hits the key that is drawn
 * there.
 */
#include "QvFrontend/Keyboard/QvKeyboardComponent.h"

#include "QvBackend/Instrument/KeySwitchMoves.h"
#include "QvFrontend/Keyboard/ComputerKeys.h"
#include "QvFrontend/Keyboard/KeyGeometry.h"

namespace Sampler
{

QvKeyboardComponent::QvKeyboardComponent(SamplerMidiKeyboardState& keyboardState) : state(keyboardState)
{
    // The characters go up in semitones: `a` is 0, `w` is 1 and `;` is 16. With the base octave 6,
    // they play the notes 72 to 88.
    for (int offset = 0; const char key : std::string_view("awsedftgyhujkolp;"))
        setKeyPressForNote(juce::KeyPress(key), offset++);
    suppressAutoRepeatReleases();
    keyColours.fill(QvKeyboardKeyColor::ordinary);
    setOpaque(true);
    state.addListener(this);
}

QvKeyboardComponent::~QvKeyboardComponent()
{
    // Stop listening first, so that no computer key can start another note after the held ones
    // have ended.
    listenToWindow(false);
    resetAnyKeysInUse();
    state.removeListener(this);
}

void QvKeyboardComponent::setAvailableRange(int lowest, int highest)
{
    rangeStart = std::clamp(lowest, 0, numberOfKeys - 1);
    // Clamping against the new lower limit keeps at least one key in the range, even if the
    // arguments are reversed.
    rangeEnd = std::clamp(highest, rangeStart, numberOfKeys - 1);
    storeLowestVisibleKey(lowestVisibleKey);
    resized();
}

void QvKeyboardComponent::setLowestVisibleKeyFloat(float key)
{
    if (storeLowestVisibleKey(key))
        resized();
}

bool QvKeyboardComponent::storeLowestVisibleKey(float key)
{
    // The fraction is kept, so that small scroll steps add up. A step from 48.2 to 48.7 returns
    // true but sends no message, because the lowest visible key is still 48.
    const float limited = std::clamp(key, static_cast<float>(rangeStart), static_cast<float>(rangeEnd));
    if (static_cast<int>(limited) != getLowestVisibleKey())
        sendChangeMessage();
    return std::exchange(lowestVisibleKey, limited) != limited;
}

juce::Range<float> QvKeyboardComponent::getKeyPosition(int note, float whiteKeyWidth) const
{
    return KeyGeometry::getSpan(note, whiteKeyWidth, blackNoteWidthProportion);
}

juce::Range<float> QvKeyboardComponent::getKeyPos(int note) const
{
    return getKeyPosition(note, keyWidth) - xOffset - getKeyPosition(rangeStart, keyWidth).getStart();
}

juce::Rectangle<float> QvKeyboardComponent::getRectangleForKey(int note) const
{
    const auto span = getKeyPos(note);
    return {span.getStart(), 0.0f, span.getLength(),
            KeyGeometry::isBlack(note) ? getBlackNoteLength() : static_cast<float>(getHeight())};
}

int QvKeyboardComponent::xyToNote(juce::Point<float> position, float& velocityThere)
{
    velocityThere = 0.0f;
    if (!reallyContains(position.roundToInt(), false))
        return -1;
    return remappedXYToNote(position.translated(xOffset, 0.0f), velocityThere);
}

int QvKeyboardComponent::getNoteAtPosition(juce::Point<float> position)
{
    float velocityThere = 0.0f;
    return xyToNote(position, velocityThere);
}

int QvKeyboardComponent::remappedXYToNote(juce::Point<float> position, float& velocityThere) const
{
    // Black keys overlap the white ones, so they are searched first. Below the end of a black key,
    // the search goes on to the white key under it.
    for (const bool black : {true, false})
        for (int note = rangeStart; note <= rangeEnd; ++note)
        {
            if (KeyGeometry::isBlack(note) != black)
                continue;
            const auto key = getRectangleForKey(note);
            if (key.getHorizontalRange().contains(position.x - xOffset) && (!black || position.y < key.getHeight()))
            {
                velocityThere = position.y / key.getHeight();
                return note;
            }
        }
    return -1;
}

juce::Range<int> QvKeyboardComponent::getNoteRange(const KeySet& notes)
{
    const auto span = KeySwitchMoves::getSpan(notes);
    return notes.any() ? juce::Range(span.start, span.end - 1) : juce::Range<int>();
}

juce::Range<float> QvKeyboardComponent::getPositiveRange(const KeySet& notes, bool asNotes) const
{
    // Without notes, the range must be returned before the conversion to pixels, which would yield
    // the whole width of note 0.
    const auto range = getNoteRange(notes);
    if (asNotes || notes.none())
        return {static_cast<float>(range.getStart()), static_cast<float>(range.getEnd())};
    return {getKeyPosition(range.getStart(), keyWidth).getStart(), getKeyPosition(range.getEnd(), keyWidth).getEnd()};
}

void QvKeyboardComponent::resized()
{
    if (getLocalBounds().isEmpty())
        return;

    // The calls below subtract `xOffset`, so it must be 0 while they measure the unscrolled
    // keyboard.
    xOffset = 0.0f;
    const float hiddenWidth = getTotalKeyboardWidth() - static_cast<float>(getWidth());
    float unusedVelocity = 0.0f;
    // The first key that starts after the hidden width, so that the last key still fits. If the
    // keys are 1125 pixels wide and the component 1000, 125 pixels are hidden. With a key width of
    // 15, that point lies in note 14, so scrolling ends at note 15. It starts at 131, and the last
    // key ends at 994.
    const int lastUsefulStart =
        canScroll && hiddenWidth > 0.0f ? remappedXYToNote({hiddenWidth, 0.0f}, unusedVelocity) + 1 : rangeStart;
    if (getLowestVisibleKey() > lastUsefulStart)
        storeLowestVisibleKey(static_cast<float>(lastUsefulStart));
    xOffset = getKeyStartPosition(getLowestVisibleKey());
    repaint();
}

void QvKeyboardComponent::mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails& wheel)
{
    setLowestVisibleKeyFloat(lowestVisibleKey - wheel.deltaX * keyWidth);
}

} // namespace Sampler
