#include "QvFrontend/ArticulationOptions/RoundRobin/QvArticulationRoundRobinOptionsComponent.h"

namespace Sampler
{

QvArticulationRoundRobinOptionsComponent::QvArticulationRoundRobinOptionsComponent()
    : OptionPage("RoundRobinOptions", Halves::divided)
{
    for (auto* box : {&randomBox, &syllableBox, &newNoteResetsBox})
        box->setLookAndFeel(&checkBoxLook);
    addAllVisible({&randomBox, &syllableBox, &newNoteResetsBox, &resetAfterEdit, &ring});
}

void QvArticulationRoundRobinOptionsComponent::resized()
{
    const int half = getWidth() / 2;
    for (int y = 32; auto* box : {&randomBox, &newNoteResetsBox, &syllableBox})
        box->setBounds(5, std::exchange(y, y + 22), proportionOfWidth(0.47f), 15);

    resetAfterEdit.setBounds(4, 98, half - 5, 20);
    resetAfterEdit.setMiddleBarPosition(false, false, static_cast<int>(0.65 * resetAfterEdit.getWidth()));

    const int size = proportionOfHeight(0.7209302f);
    ring.setBounds(juce::Rectangle(size, size).withCentre({half + (getWidth() - half + 2) / 2 + 2, getHeight() / 2}));
}

} // namespace Sampler
