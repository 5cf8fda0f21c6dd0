/*
 * Builds a row of cards from a list of titles and notes, and slides it so that the active card is
 * in the middle. New lists take effect in two steps: setArticulationInfo() stores them and empties
 * the row, and handleAsyncUpdate() creates the cards later. Clicks, resizing and new cards all
 * lead to animateButtons(), which computes the place and opacity of each card, and then either
 * animates the card or places it at once.
 */
#include "QvFrontend/Performance/Selector/QvSingleArticulationView.h"

#include "QvFrontend/Toolkit/Images/ShowingImages.h"

namespace Sampler
{
namespace
{

// Distance between the left edges of two neighbours. A card is 112 wide, which leaves a gap of 6.
constexpr int cardPitch = 118;
constexpr juce::uint8 translucent = 0x99;

juce::Rectangle<int> getCardBounds(int x)
{
    return {x, 122, 112, 120};
}

} // namespace

float getCardAlpha(int viewWidth, int distance)
{
    constexpr int slotWidth = 227;
    // The count is odd, so both sides of the active card get the same number. Example: a width of
    // 567 gives 2 * 2 - 1 = 3 cards and a step of 0.2. The neighbours get 0.6 - 0.2 = 0.4, and the
    // cards at distance 2 get about 0.2 * (5 - 4) = 0.2.
    const int visibleCount = std::max(2 * (viewWidth / slotWidth) - 1, 3);
    const int half = visibleCount / 2;
    const float step = 0.6f / static_cast<float>(visibleCount);

    if (distance == 0)
        return 0.8f;
    if (distance <= half)
        return 0.6f - static_cast<float>(distance) * step;
    if (distance > half + 1)
        return 0;
    // This is the first card that doesn't fit into the view any more. It fades in while the view gets wider.
    return std::max(0.0f,
                    step * (2.0f * static_cast<float>(viewWidth) / slotWidth - static_cast<float>(1 + visibleCount)));
}

QvSingleArticulationView::QvSingleArticulationView(const juce::String& name, juce::StringArray cardTitles,
                                                   juce::StringArray cardNotes, int animationMilliseconds,
                                                   int initialIndex)
    : Component(name),
      titles(std::move(cardTitles)),
      notes(std::move(cardNotes)),
      animationTime(animationMilliseconds),
      activeIndex(initialIndex)
{
    animator.timerIntervalMs = 5;
    setImages(leftArrow, {Asset::arrowLeft, Asset::arrowLeft, Asset::arrowLeft});
    setImages(rightArrow, {Asset::arrowRight, Asset::arrowRight, Asset::arrowRight});
    leftArrow.onClick = [this] { onArrowClicked(false); };
    rightArrow.onClick = [this] { onArrowClicked(true); };
    addAndMakeVisible(leftArrow);
    addAndMakeVisible(rightArrow);
    setSize(452, 184);
}

void QvSingleArticulationView::setArticulationInfo(juce::StringArray cardTitles, juce::StringArray cardNotes)
{
    titles = std::move(cardTitles);
    notes = std::move(cardNotes);
    cardColour = instrumentColour;
    // Has to happen before the cards are deleted. Their final places don't matter any more.
    animator.cancelAllAnimations(false);
    cards.clear();
    // Several calls before the message thread gets to run lead to a single update, which uses the
    // latest lists.
    triggerAsyncUpdate();
}

void QvSingleArticulationView::handleAsyncUpdate()
{
    // New cards are hidden and have empty bounds, so layOutCards() places them directly instead of
    // animating them. The cast is needed because std::make_unique has no access to the private
    // base class.
    for (int index = 0; index < titles.size(); ++index)
        addChildComponent(cards.add(std::make_unique<QvSingleArticulationRectComponent>(
            cardColour, titles[index],
            listener != nullptr ? listener->getSwitchText(titles[index], notes[index]) : notes[index],
            static_cast<QvSingleArticulationRectComponent::Listener&>(*this))));
    layOutCards();
}

void QvSingleArticulationView::setInstrumentColour(juce::Colour colour)
{
    instrumentColour = colour;
    cardColour = colour.withAlpha(translucent);
    for (auto* card : cards)
        card->setFill(cardColour);
    repaint();
}

bool QvSingleArticulationView::goToArticIdx(int index)
{
    if (!juce::isPositiveAndBelow(index, titles.size()) || index == activeIndex)
        return false;
    activeIndex = index;
    layOutCards();
    return true;
}

int QvSingleArticulationView::animateButtons(bool forward, bool keepIndex, bool hasStartSpeed, bool hasEndSpeed)
{
    if (titles.isEmpty())
        return -1;
    // The index stops at both ends of the list and doesn't wrap around.
    if (!keepIndex)
        activeIndex = forward ? std::min(activeIndex + 1, titles.size() - 1) : std::max(activeIndex - 1, 0);

    const bool isSeen = isShowing();
    for (int index = 0; index < cards.size(); ++index)
    {
        auto& card = *cards[index];
        // 56 is half the width of a card. In a view that is 452 wide, the active card starts at
        // 170, the next one at 288 and the previous one at 52.
        const int x = getWidth() / 2 - 56 + (index - activeIndex) * cardPitch;
        const float alpha = getCardAlpha(getWidth(), std::abs(index - activeIndex));
        // Animate only visible cards, because each animation creates an image of the card.
        if (isSeen && !card.getBounds().isEmpty() && (alpha > 0 || card.getAlpha() > 0))
            animateArtic(index, x, alpha, hasStartSpeed, hasEndSpeed);
        else
            placeCard(card, x, alpha);
    }
    return activeIndex;
}

void QvSingleArticulationView::animateArtic(int index, int x, float alpha, bool hasStartSpeed, bool hasEndSpeed)
{
    // The flags become speeds of 0 or 1.
    animator.animateComponent(cards[index], getCardBounds(x), alpha, animationTime, true, hasStartSpeed, hasEndSpeed);
}

void QvSingleArticulationView::placeCard(juce::Component& card, int x, float alpha)
{
    // A running animation would otherwise overwrite the values set here. Cancelling can leave the
    // card hidden, but setVisible() below corrects that.
    animator.cancelAnimation(card);
    card.setAlpha(alpha);
    card.setBounds(getCardBounds(x));
    card.setVisible(alpha > 0);
}

void QvSingleArticulationView::paint(juce::Graphics& g)
{
    g.setColour(juce::Colour(0xff232323));
    g.fillRect(3, 0, getWidth(), 16);
    g.fillRect(0, 44, getWidth(), 122);
    g.setColour(juce::Colour(0xff1b1b1b));
    g.fillRect(0, 166, getWidth(), 154);
    g.setColour(instrumentColour);
    g.fillRect(8, 18, 9, 26);
}

void QvSingleArticulationView::resized()
{
    leftArrow.setBounds(getWidth() / 2 - 77, 80, 30, 23);
    rightArrow.setBounds(getWidth() / 2 + 46, 80, 30, 23);
    // The middle of the row and the opacities depend on the width.
    layOutCards();
}

void QvSingleArticulationView::onArrowClicked(bool forward)
{
    // Finishes a running movement first, so that after quick clicks each movement starts from the
    // proper places and not from halfway.
    animator.cancelAllAnimations(true);
    animateButtons(forward, false);
    tellListener();
}

void QvSingleArticulationView::onArticulationButtonClicked(QvSingleArticulationRectComponent* card)
{
    goToArticIdx(cards.indexOf(card));
    tellListener();
}

void QvSingleArticulationView::tellListener()
{
    if (listener != nullptr)
        listener->onArticulationSelectedInView(this);
}

} // namespace Sampler
