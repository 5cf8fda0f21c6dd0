// The articulation selector: a sliding row of cards, with the active one in the middle.

#pragma once

#include "QvFrontend/Performance/Selector/CustomComponentAnimator.h"
#include "QvFrontend/Performance/Selector/QvSingleArticulationRectComponent.h"

namespace Sampler
{

/// The opacity of a card that is so many places from the active one. A wider view shows more of them.
float getCardAlpha(int viewWidth, int distance);

class QvSingleArticulationView : public juce::Component,
                                 private QvSingleArticulationRectComponent::Listener,
                                 private juce::AsyncUpdater
{
public:
    class Listener
    {
    public:
        /// After every click on an arrow or a card, also one that has changed nothing.
        virtual void onArticulationSelectedInView(QvSingleArticulationView* selector) = 0;
        /// What a card shows that was given this title and this note.
        virtual juce::String getSwitchText(const juce::String& title, const juce::String& note) const = 0;

    protected:
        ~Listener() = default;
    };

    /// There are no cards before setArticulationInfo().
    QvSingleArticulationView(const juce::String& name, juce::StringArray cardTitles, juce::StringArray cardNotes,
                             int animationMilliseconds, int initialIndex);

    void setListener(Listener* newListener) { listener = newListener; }

    /// The lists change at once, and the cards on the next turn of the message loop: a script calls this for each
    /// title, while the audio may wait for it. The active index stays, even beyond the list.
    void setArticulationInfo(juce::StringArray cardTitles, juce::StringArray cardNotes);
    const juce::StringArray& getTitles() const { return titles; }
    const juce::StringArray& getNotes() const { return notes; }

    /// The present cards take it translucent, later ones as it is.
    void setInstrumentColour(juce::Colour colour);
    juce::Colour getInstrumentColour() const { return instrumentColour; }
    void setAnimationTimeInMS(int milliseconds) { animationTime = milliseconds; }

    int getCurrentActiveArticIdx() const { return activeIndex; }
    /// Empty when the active index lies outside the list.
    juce::String getCurrentActiveArtic() const { return titles[activeIndex]; }
    /// Doesn't tell the listener. False for the active index, and for one outside the list.
    bool goToArticIdx(int index);

    /// Steps, unless the index is to be kept, and sends all cards to their places. Answers with the active index, or -1
    /// without titles. The movement eases in and out, except where a speed is asked for.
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
