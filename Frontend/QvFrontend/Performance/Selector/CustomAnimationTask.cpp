/*
 * Animates the bounds and the alpha of one component, either directly or through a snapshot that
 * stands in for it. reset() stores the goal and the speed curve, and each useTimeslice() call
 * moves the target a part of the remaining way. It returns true while more calls are needed.
 * Setting bounds can run code that deletes the task, so weak references are checked before members
 * are used again.
 */
#include "QvFrontend/Performance/Selector/CustomAnimationTask.h"

namespace Sampler
{

class CustomAnimationTask::ProxyComponent : public juce::Component
{
public:
    explicit ProxyComponent(juce::Component& original)
    {
        setBounds(original.getBounds());
        setTransform(original.getTransform());
        setAlpha(original.getAlpha());
        setInterceptsMouseClicks(false, false);

        if (auto* parent = original.getParentComponent())
            parent->addChildComponent(*this);
        else if (const auto* peer = original.getPeer())
            addToDesktop(peer->getStyleFlags() | juce::ComponentPeer::windowIgnoresKeyPresses);

        // The proxy needs its parent or window by now, because its screen position selects the
        // display. The display's scale keeps the snapshot sharp.
        const auto* display = juce::Desktop::getInstance().getDisplays().getDisplayForRect(getScreenBounds());
        const float scale = display != nullptr ? static_cast<float>(display->scale) : 1.0f;
        image = original.createComponentSnapshot(original.getLocalBounds(), false, scale);
        setVisible(true);
        toBehind(&original);
    }

    // Stretches the snapshot to the current bounds, so it scales as the proxy is resized.
    void paint(juce::Graphics& g) override { g.drawImage(image, getLocalBounds().toFloat()); }

private:
    juce::Image image;
};

CustomAnimationTask::CustomAnimationTask(juce::Component& animated) : component(&animated) {}

CustomAnimationTask::~CustomAnimationTask() = default;

void CustomAnimationTask::reset(juce::Rectangle<int> finalBounds, float finalAlpha, int milliseconds, bool useProxy,
                                double startSpeed, double endSpeed)
{
    elapsedTime = 0;
    // At least 1, because useTimeslice() divides by it.
    totalTime = std::max(1, milliseconds);
    lastProgress = 0;
    destination = finalBounds;
    destinationAlpha = finalAlpha;

    bounds = component->getBounds().toDouble();
    alpha = component->getAlpha();
    isMoving = finalBounds != component->getBounds();
    isChangingAlpha = finalAlpha != component->getAlpha();

    // Scales the speeds so that the whole distance is 1. Start and end speeds of 0 give a middle
    // speed of 2; speeds of 1 give 1 throughout, which is a steady movement.
    middleSpeed = 4 / (startSpeed + endSpeed + 2);
    firstSpeed = std::max(0.0, startSpeed * middleSpeed);
    lastSpeed = std::max(0.0, endSpeed * middleSpeed);

    // The snapshot is taken before the component is hidden.
    proxy = useProxy ? std::make_unique<ProxyComponent>(*component) : nullptr;
    component->setVisible(!useProxy);
}

// The speed changes linearly in each half, and this is the distance covered so far. With the
// speeds 0, 2 and 0, it is 0.125 at a time of 0.25 and 0.5 at half time.
double CustomAnimationTask::getDistanceAt(double time) const
{
    const double early = std::min(time, 0.5), late = time - early;
    return early * (firstSpeed + early * (middleSpeed - firstSpeed)) +
           late * (middleSpeed + late * (lastSpeed - middleSpeed));
}

bool CustomAnimationTask::useTimeslice(int milliseconds)
{
    elapsedTime += milliseconds;
    const double time = static_cast<double>(elapsedTime) / totalTime;
    if (auto* target = proxy ? proxy.get() : component.get(); target != nullptr && time >= 0 && time < 1)
    {
        const double progress = getDistanceAt(time);
        // Converts total progress into a share of what is left, because approach() starts from the
        // current values. Going from 0.25 to 0.5 covers a third of the rest.
        const double part = (progress - lastProgress) / (1 - lastProgress);
        lastProgress = progress;

        const juce::WeakReference<CustomAnimationTask> self(this);
        if (part < 1 && approach(*target, part))
            return true;
        if (self == nullptr)
            return false;
    }
    moveToFinalDestination();
    return false;
}

bool CustomAnimationTask::approach(juce::Component& target, double part)
{
    const auto towards = [part](double from, double to) { return std::lerp(from, to, part); };
    if (isChangingAlpha)
    {
        alpha = towards(alpha, destinationAlpha);
        target.setAlpha(static_cast<float>(alpha));
    }

    // The bounds are kept as fractions, so that steps smaller than a pixel add up instead of being
    // rounded away.
    bounds = {towards(bounds.getX(), destination.getX()), towards(bounds.getY(), destination.getY()),
              towards(bounds.getWidth(), destination.getWidth()), towards(bounds.getHeight(), destination.getHeight())};
    // Once the bounds have arrived, only a changing alpha keeps the animation going.
    if (!isMoving || bounds.toNearestInt() == destination)
        return isChangingAlpha;

    const juce::WeakReference<CustomAnimationTask> self(this);
    target.setBounds(bounds.toNearestInt());
    return self != nullptr;
}

void CustomAnimationTask::moveToFinalDestination()
{
    if (component == nullptr)
        return;
    const juce::WeakReference<CustomAnimationTask> self(this);
    component->setAlpha(destinationAlpha);
    component->setBounds(destination);
    // reset() hid the component if there is a proxy, so it is shown again here, unless it has
    // faded out completely.
    if (self != nullptr && proxy && component != nullptr)
        component->setVisible(destinationAlpha > 0);
}

} // namespace Sampler
