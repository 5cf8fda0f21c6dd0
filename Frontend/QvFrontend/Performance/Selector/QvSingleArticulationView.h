// The articulation selector. It shows the articulations of an instrument as a row of cards, with the active one in the
// middle.

#pragma once

#include "QvFrontend/Performance/Selector/CustomComponentAnimator.h"
#include "QvFrontend/Performance/Selector/QvSingleArticulationRectComponent.h"

namespace Sampler
{

/// Returns the opacity of a card. `distance` is 0 for the active card, 1 for the cards next to it, and so on. In a
/// wider view, more cards are visible.
float getCardAlpha(int viewWidth, int distance);

class QvSingleArticulationView : public juce::Component,
                                 private QvSingleArticulationRectComponent::Listener,
                                 private juce::AsyncUpdater
{
public:
    class Listener
    {
    public:
        /// Called after every click on an arrow or a card, even if the same card is still active.
        virtual void onArticulationSelectedInView(QvSingleArticulationView* selector) = 0;
        /// Returns the text on a card that tells the user how to activate the articulation. Examples: the key "C-2", or
        /// the program number "5". `note` is the same value as scripts see it, which is always a note name.
        virtual juce::String getSwitchText(const juce::String& title, const juce::String& note) const = 0;

    protected:
        ~Listener() = default;
    };

    /// The cards don't exist until setArticulationInfo() is called.
    QvSingleArticulationView(const juce::String& name, juce::StringArray cardTitles, juce::StringArray cardNotes,
                             int animationMilliseconds, int initialIndex);

    void setListener(Listener* newListener) { listener = newListener; }

    /// Stores the titles and the note names of the key switches immediately, but creates the cards later on the message
    /// thread. Each time a script adds a card, this function is called with the complete new list. It has to be fast,
    /// because the audio thread may be waiting for the script.
    ///
    /// The active index doesn't change, even if the new list is shorter.
    void setArticulationInfo(juce::StringArray cardTitles, juce::StringArray cardNotes);
    const juce::StringArray& getTitles() const { return titles; }
    const juce::StringArray& getNotes() const { return notes; }

    /// Gives the cards a translucent version of this colour. After the next call of setArticulationInfo(), the cards
    /// are opaque.
    void setInstrumentColour(juce::Colour colour);
    juce::Colour getInstrumentColour() const { return instrumentColour; }
    void setAnimationTimeInMS(int milliseconds) { animationTime = milliseconds; }

    int getCurrentActiveArticIdx() const { return activeIndex; }
    /// Returns an empty string if the active index is outside the list.
    juce::String getCurrentActiveArtic() const { return titles[activeIndex]; }
    /// Makes this card active, but doesn't inform the listener. Returns false if the card is already active or doesn't
    /// exist.
    bool goToArticIdx(int index);

    /// Activates the next or the previous card, and moves all cards to their new places. If `keepIndex` is true, only
    /// moves the cards. Returns the active index, or -1 if there are no titles. The movement starts slowly unless
    /// `hasStartSpeed` is true, and ends slowly unless `hasEndSpeed` is true.
    int animateButtons(bool forward, bool keepIndex, bool hasStartSpeed = false, bool hasEndSpeed = false);
    void animateArtic(int index, int x, float alpha, bool hasStartSpeed, bool hasEndSpeed);

    void paint(juce::Graphics&) override;
    void resized() override;

    CustomComponentAnimator animator;

private:
    void handleAsyncUpdate() override;
    void layOutCards() { animateButtons(false, true); }
    void placeCard(juce::Component& card, int x, float alpha);
    void onArrowClicked(bool forward);
    void onArticulationButtonClicked(QvSingleArticulationRectComponent* card) override;
    void tellListener();

    juce::StringArray titles, notes;
    int animationTime, activeIndex;
    juce::Colour instrumentColour = juce::Colours::white, cardColour = instrumentColour;
    juce::OwnedArray<QvSingleArticulationRectComponent> cards;
    juce::ImageButton leftArrow{"Previous Articulation"}, rightArrow{"Next Articulation"};
    Listener* listener = nullptr;
};

} // namespace Sampler
