#include "QvFrontend/Mixer/QvMixerSection.h"

namespace Sampler
{

QvMixerSection::QvMixerSection() : Component("MixerSection")
{
    addAndMakeVisible(mainItem);
}

void QvMixerSection::setSubItemsVisible(bool visible)
{
    subItemsVisible = visible;
    resized();
}

template <typename Strip>
void QvMixerSection::setCount(std::vector<std::unique_ptr<Strip>>& strips, std::size_t count)
{
    while (strips.size() < count)
        addChildComponent(*strips.emplace_back(std::make_unique<Strip>()));
    strips.resize(count);
    resized();
}

void QvMixerSection::setSubItemsCount(std::size_t count)
{
    setCount(subItems, count);
}

void QvMixerSection::setFXItemsCount(std::size_t count)
{
    setCount(fxItems, count);
}

int QvMixerSection::getNaturalWidth() const
{
    return MixerStrip::naturalWidth * static_cast<int>(subItemsVisible ? 1 + fxItems.size() + subItems.size() : 1);
}

void QvMixerSection::resized()
{
    juce::FlexBox row;
    row.items.add(juce::FlexItem(mainItem).withFlex(1));
    const auto place = [&](const auto& strips)
    {
        for (const auto& strip : strips)
        {
            strip->setVisible(subItemsVisible);
            if (subItemsVisible)
                row.items.add(juce::FlexItem(*strip).withFlex(1));
        }
    };
    place(fxItems);
    place(subItems);
    row.performLayout(getLocalBounds());
}

} // namespace Sampler
