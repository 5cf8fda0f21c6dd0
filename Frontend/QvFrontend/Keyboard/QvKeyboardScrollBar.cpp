#include "QvFrontend/Keyboard/QvKeyboardScrollBar.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Keyboard/QvKeyboardComponent.h"
#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"

namespace Sampler
{

namespace
{

constexpr int shortestEdgeReach = 6;

int getNoteDelta(const juce::MouseEvent& event)
{
    constexpr float pixelsPerNote = 8.3f;
    return static_cast<int>(std::round(event.position.x - event.mouseDownPosition.x) / pixelsPerNote);
}

void drawArrows(juce::Graphics& g, const RangeBarLayout::Arrows& arrows, juce::Colour colour)
{
    juce::Path path;
    const auto addArrow = [&, y = static_cast<float>(arrows.both.getY() + 5)](int baseX, int tipX)
    {
        path.startNewSubPath(static_cast<float>(baseX), y);
        path.lineTo(static_cast<float>(tipX), y + 2.5f);
        path.lineTo(static_cast<float>(baseX), y + 5.0f);
    };
    const int middle = arrows.both.getCentreX();
    addArrow(middle - 2, middle - 5);
    addArrow(middle + 1, middle + 4);
    g.setColour(colour);
    g.strokePath(path, juce::PathStrokeType(1.0f));
}

/// Draws half an ellipse at the end of a line. `side` is -1 at the left end and 1 at the right end.
void drawEndCap(juce::Graphics& g, float x, float y, float side)
{
    juce::Path cap;
    cap.addCentredArc(x + 1.5f * side, y, 1.5f, 3.0f, 0.0f, 0.0f, side * juce::MathConstants<float>::pi, true);
    cap.closeSubPath();
    g.fillPath(cap);
}

} // namespace

void QvKeyboardScrollBar::setUnstretchedRange(juce::Range<int> notes)
{
    const auto getPosition = [this](int note)
    { return keys.getKeyPosition(std::clamp(note, 0, numberOfKeys - 1) - transposition, keys.getKeyWidth()); };
    unstretchedSpan = {getPosition(notes.getStart()).getStart(), getPosition(notes.getEnd()).getEnd()};
    resized();
}

int QvKeyboardScrollBar::limitMove(int delta, juce::Range<int> range)
{
    return std::clamp(delta, -range.getStart(), numberOfKeys - 1 - range.getEnd());
}

void QvKeyboardScrollBar::resized()
{
    const float offset = keys.getXOffset();
    layout = {keys.getPlayableRange() - offset, unstretchedSpan - offset, keys.getKsRange() - offset, transposition,
              getHeight()};
    repaint();
}

void QvKeyboardScrollBar::paint(juce::Graphics& g)
{
    const float y = 0.5625f * static_cast<float>(getHeight());
    if (!layout.ksArea.isEmpty())
    {
        g.setColour(juce::Colour(0xff6d5b44));
        g.drawLine(layout.ksArea.getX(), y, layout.ksArea.getRight(), y, 1.5f);
        drawArrows(g, layout.ksArrows, juce::Colour(0xff857663));
    }
    if (!layout.playableArea.isEmpty())
    {
        paintPlayableRange(g, y);
        if (transposition != 0)
            paintBadge(g);
        drawArrows(g, layout.playableArrows, QvLookAndFeel::getQvColour(QvColours::light));
    }
}

void QvKeyboardScrollBar::paintPlayableRange(juce::Graphics& g, float y) const
{
    const auto playable = layout.playableArea.getHorizontalRange();
    const auto unstretched = layout.unstretchedArea.getHorizontalRange();
    const auto whole = playable.getUnionWith(unstretched);

    g.setColour(juce::Colour(0x4cffffff));
    g.drawLine(whole.getStart(), y, whole.getEnd(), y);
    if (playable.getStart() != unstretched.getStart())
        drawEndCap(g, whole.getStart(), y, -1.0f);
    if (playable.getEnd() != unstretched.getEnd())
        drawEndCap(g, whole.getEnd(), y, 1.0f);

    g.setColour(juce::Colours::white);
    g.drawLine(std::max(playable.getStart(), unstretched.getStart()), y,
               std::min(playable.getEnd(), unstretched.getEnd()), y);
    if (isMouseOverOrDragging())
        for (const float x : {playable.getStart(), playable.getEnd()})
            g.fillEllipse(juce::Rectangle(6.0f, 6.0f).withCentre({x, y}));
}

void QvKeyboardScrollBar::paintBadge(juce::Graphics& g) const
{
    const auto arrows = layout.playableArrows.both.toFloat();
    const juce::Rectangle badge(transposition > 0 ? arrows.getX() - 20.5f : arrows.getRight() - 0.5f,
                                arrows.getCentreY() - 7.5f, 21.0f, 15.0f);
    g.setColour(juce::Colours::white);
    g.fillRoundedRectangle(badge, 4.0f);
    g.setColour(QvLookAndFeel::getQvColour(QvColours::outline));
    g.setFont(QvLookAndFeel::getQvFont(QvFont::small));
    g.drawFittedText((transposition > 0 ? "-" : "+") + juce::String(std::abs(transposition)), badge.toNearestInt(),
                     juce::Justification::centred, 1);
}

void QvKeyboardScrollBar::mouseMove(const juce::MouseEvent& event)
{
    const bool isOnHandle = findGesture(event.getPosition(), shortestEdgeReach) != Gesture::none;
    setMouseCursor(isOnHandle ? juce::MouseCursor::LeftEdgeResizeCursor : juce::MouseCursor::NormalCursor);
}

void QvKeyboardScrollBar::mouseDown(const juce::MouseEvent& event)
{
    const int edgeReach = std::max(shortestEdgeReach, static_cast<int>(layout.playableArea.getWidth()) / 10);
    gesture = findGesture(event.getPosition(), edgeReach);
    pressedArrows = gesture == Gesture::moveKeySwitches ? layout.ksArrows : layout.playableArrows;
    hasMoved = false;

    if (gesture == Gesture::moveKeySwitches && event.mods.isShiftDown())
    {
        gesture = Gesture::none;
        report(&Listener::resetKSShift);
    }
    else if (gesture == Gesture::moveKeySwitches)
        report(&Listener::ksKeyrangeDragStart);
    else if (gesture == Gesture::movePlayableRange && event.mods.isShiftDown())
    {
        // The user can continue this press as a drag. But releasing the button must not count as a click, because a
        // click moves the range by one key.
        hasMoved = true;
        report(&Listener::resetPlayableRangeShift);
    }
}

void QvKeyboardScrollBar::mouseDrag(const juce::MouseEvent& event)
{
    // Don't use JUCE's mouseWasDraggedSinceMouseDown(), because it also returns true after a long click without any
    // movement.
    hasMoved |= event.getDistanceFromDragStart() >= 4;
    keys.setHighlightedKeys(getAffectedKeys(getNoteDelta(event)));
}

void QvKeyboardScrollBar::mouseUp(const juce::MouseEvent& event)
{
    keys.setHighlightedKeys({});
    const auto ended = std::exchange(gesture, Gesture::none);
    if (hasMoved)
        reportDrag(ended, getNoteDelta(event));
    else
        reportClick(ended, event.getPosition());
}

auto QvKeyboardScrollBar::findGesture(juce::Point<int> position, int edgeReach) const -> Gesture
{
    if (layout.ksArrows.both.contains(position))
        return Gesture::moveKeySwitches;
    if (layout.playableArrows.both.contains(position))
        return Gesture::movePlayableRange;

    const auto area = layout.playableArea.toType<int>();
    if (area.isEmpty() || position.y <= area.getY() || position.y >= area.getBottom())
        return Gesture::none;
    if (std::abs(position.x - area.getRight()) < edgeReach)
        return Gesture::stretchHighEdge;
    return std::abs(position.x - area.getX()) < edgeReach ? Gesture::stretchLowEdge : Gesture::none;
}

KeySet QvKeyboardScrollBar::getAffectedKeys(int delta) const
{
    const auto stretch = [delta](int edge)
    { return makeKeyRange(edge + std::min(delta, 0), edge + std::max(delta, 0) - 1); };
    const auto move = [delta](juce::Range<int> range)
    {
        range += limitMove(delta, range);
        return makeKeyRange(range.getStart(), range.getEnd());
    };

    switch (gesture)
    {
    case Gesture::stretchLowEdge: return stretch(keys.getPlayableMIDIRange().getStart());
    case Gesture::stretchHighEdge: return stretch(keys.getPlayableMIDIRange().getEnd() + 1);
    case Gesture::movePlayableRange: return move(keys.getPlayableMIDIRange());
    case Gesture::moveKeySwitches: return move(keys.getKsMIDIRange());
    case Gesture::none: break;
    }
    return {};
}

void QvKeyboardScrollBar::reportDrag(Gesture ended, int delta)
{
    switch (ended)
    {
    case Gesture::stretchLowEdge: return report(&Listener::keyrangeStretchDown, delta);
    case Gesture::stretchHighEdge: return report(&Listener::keyrangeStretchUp, delta);
    case Gesture::movePlayableRange: return report(&Listener::keyrangeDrag, delta);
    case Gesture::moveKeySwitches: return report(&Listener::ksKeyrangeDrag, delta);
    case Gesture::none: break;
    }
}

void QvKeyboardScrollBar::reportClick(Gesture ended, juce::Point<int> position)
{
    if (ended != Gesture::movePlayableRange && ended != Gesture::moveKeySwitches)
        return;
    // The left arrow of the playable range lowers the pitch of all keys. Each pitch is then on a higher key, so the
    // playable range moves up. The right arrow does the opposite. The key switches move in the same directions: up with
    // their left arrow, and down with their right arrow.
    reportDrag(ended,
               int{pressedArrows.getLeft().contains(position)} - int{pressedArrows.getRight().contains(position)});
}

template <typename... Arguments>
void QvKeyboardScrollBar::report(void (Listener::*operation)(Arguments...), Arguments... arguments)
{
    listeners.callChecked(BailOutChecker(this),
                          [&](Listener& listener) { runAndReport([&] { (listener.*operation)(arguments...); }); });
}

} // namespace Sampler
