// A card that shows one articulation. The articulation selector (QvSingleArticulationView) contains a row of such
// cards.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// The name of this component is the title of the articulation.
class QvSingleArticulationRectComponent : public juce::Component
{
public:
    class Listener
    {
    public:
        /// This function may delete the card.
        virtual void onArticulationButtonClicked(QvSingleArticulationRectComponent* card) = 0;

    protected:
        ~Listener() = default;
    };

    QvSingleArticulationRectComponent(juce::Colour fill, const juce::String& title, const juce::String& noteText,
                                      Listener& clickListener)
        : Component(title), note(noteText), listener(clickListener), colour(fill)
    {
    }

    void setFill(juce::Colour fill);

    void paint(juce::Graphics&) override;
    void mouseDown(const juce::MouseEvent&) override { listener.onArticulationButtonClicked(this); }

    /// Shown above the title.
    const juce::String note;

private:
    Listener& listener;
    juce::Colour colour;
};

} // namespace Sampler
