#include "QvFrontend/Toolkit/Values/QvCurveComponent.h"

#include "Frontend/RunAndReport.h"
#include "QvFrontend/Toolkit/Values/CurveShape.h"

namespace Sampler
{

QvCurveComponent::QvCurveComponent()
{
    addAnswer("Cancel", 214, [](Listener& listener) { listener.cancelButtonClicked(); });
    addAnswer("OK", 294, [this](Listener& listener) { listener.curveChanged(getCurve()); });
    for (int x = 18; const auto& shape : curveShapes)
    {
        addButton(shape.title, 10.0f, {x, 40, 54, 21}).onClick = [this, &shape] { chooseShape(shape); };
        x += 58;
    }
    curve.setBounds(7, 70, 369, 144);
    addAndMakeVisible(curve);
    setSize(380, 270);
}

void QvCurveComponent::paint(juce::Graphics& g)
{
    const auto light = QvLookAndFeel::getQvColour(QvColours::light);
    g.fillAll(light);
    g.setColour(juce::Colours::black);
    g.setFont(QvLookAndFeel::getQvFont(QvFont::large));
    g.drawText("Curve", 19, 18, 145, 15, juce::Justification::centredLeft);

    // Paint a rectangle and a cross behind the curve. They are visible through the gaps between the bars of the curve.
    g.setColour(QvLookAndFeel::getQvColour(QvColours::text));
    g.fillRect(5, 68, 373, 148);
    g.setColour(light);
    g.drawLine(5.0f, 142.0f, 378.0f, 142.0f, 1.5f);
    g.drawLine(191.0f, 68.0f, 191.0f, 216.0f, 1.5f);
}

juce::Button& QvCurveComponent::addButton(const juce::String& text, float points, juce::Rectangle<int> bounds)
{
    auto& button = *buttons.add(std::make_unique<QvRoundedCornerButton>(text, text, false, points, 0.0f, true));
    button.setBounds(bounds);
    addAndMakeVisible(button);
    return button;
}

void QvCurveComponent::addAnswer(const juce::String& text, int x, std::function<void(Listener&)> tell)
{
    auto& button = addButton(text, 11.0f, {x, 231, 69, 20});
    button.setClickingTogglesState(false);
    button.onClick = [this, tell] { runAndReport([&] { listeners.callChecked(BailOutChecker(this), tell); }); };
}

void QvCurveComponent::chooseShape(const CurveShape& shape)
{
    for (int index = 0; index < curve.getSteps(); ++index)
        curve.setValue(index, shape.getValue(index, curve.getSteps(), curve.getMin(), curve.getMax()));
    curve.repaint();

    for (auto* button : buttons)
        if (button->getClickingTogglesState())
            button->setToggleState(button->getName() == shape.title, juce::dontSendNotification);
}

} // namespace Sampler
