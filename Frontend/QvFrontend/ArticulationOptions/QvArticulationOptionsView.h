// The panel below the list of loaded instruments. It shows the options of an articulation on five pages with tabs.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvArticulationDynamicsOptionsComponent;
class QvArticulationEnvelopeOptionsView;
class QvArticulationLegatoOptionsComponent;
class QvArticulationMainOptionsView;
class QvArticulationRoundRobinOptionsComponent;

class QvArticulationOptionsView : public juce::Component
{
public:
    QvArticulationOptionsView();
    ~QvArticulationOptionsView() override;

    void paint(juce::Graphics& g) override;
    void resized() override;

    const std::unique_ptr<QvArticulationMainOptionsView> mainPage;
    const std::unique_ptr<QvArticulationRoundRobinOptionsComponent> roundRobinPage;
    const std::unique_ptr<QvArticulationDynamicsOptionsComponent> dynamicsPage;
    const std::unique_ptr<QvArticulationEnvelopeOptionsView> envelopePage;
    const std::unique_ptr<QvArticulationLegatoOptionsComponent> legatoPage;

private:
    void showPage(juce::Component& page);

    juce::Component* currentPage = nullptr;
    std::array<juce::TextButton, 5> tabs;
};

} // namespace Sampler
