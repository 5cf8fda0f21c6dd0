/*
 * Takes the place of the component's cached image, because JUCE reports repaint requests to that
 * image before it passes them on.
 */
#include "QvFrontend/Toolkit/testing/RepaintCounter.h"

namespace test
{

class RepaintCounter::Probe : public juce::CachedComponentImage
{
public:
    explicit Probe(RepaintCounter& owner) : counter(owner) {}

    void paint(juce::Graphics& g) override { counter.component->paintEntireComponent(g, false); }
    void releaseResources() override {}
    bool invalidateAll() override { return invalidate(counter.component->getLocalBounds()); }

    bool invalidate(const juce::Rectangle<int>& area) override
    {
        ++counter.count;
        counter.area = counter.area.getUnion(area);
        // Returning true lets the request continue to the parent; false would stop it here.
        return true;
    }

private:
    RepaintCounter& counter;
};

RepaintCounter::RepaintCounter(juce::Component& watched) : component(&watched)
{
    // The component owns the probe from now on.
    watched.setCachedComponentImage(new Probe(*this));
    // Don't count the repaint that setCachedComponentImage() has just caused.
    count = 0;
    area = {};
}

RepaintCounter::~RepaintCounter()
{
    // This deletes the probe, which refers to this counter. If the component is already gone, it
    // has deleted the probe itself.
    if (component != nullptr)
        component->setCachedComponentImage(nullptr);
}

} // namespace test
