// The "Env" page of the articulation options. It shows the envelope as a graph. The attack and the release each have a
// handle for the time and a handle for the slope.

#pragma once

#include "QvFrontend/ArticulationOptions/Envelope/EnvelopeLayout.h"
#include "QvFrontend/ArticulationOptions/Envelope/LabQvCircleComponent.h"
#include "QvFrontend/ArticulationOptions/OptionPage.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

/// Times are in milliseconds. A slope of 0.5 is a straight line, and a higher value bends the line upwards. The setters
/// accept any value, even if it lies outside of the graph.
class QvArticulationEnvelopeOptionsView : public OptionPage
{
public:
    class Listener
    {
    public:
        virtual void onAttackSlopeChanged(double slope) = 0;
        virtual void onAttackChanged(double time) = 0;
        virtual void onReleaseSlopeChanged(double slope) = 0;
        virtual void onReleaseChanged(double time) = 0;

    protected:
        ~Listener() = default;
    };

    QvArticulationEnvelopeOptionsView();

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    void setAttackSlope(double slope, bool notify) { set(attack.slope, slope, notify); }
    void setAttack(double time, bool notify) { set(attack.time, time, notify); }
    void setReleaseSlope(double slope, bool notify) { set(release.slope, slope, notify); }
    void setRelease(double time, bool notify) { set(release.time, time, notify); }
    void setReleasesEnabled(bool enabled);

    void paint(juce::Graphics& g) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;

private:
    struct Handle
    {
        LabQvCircleComponent circle;
        void (Listener::*onChange)(double);
        /// A Ctrl-click sets the handle to this value.
        double resetValue;
        double value = resetValue;

        juce::Point<float> getCentre() const { return circle.getBounds().toFloat().getCentre(); }
    };

    struct Stage
    {
        Handle slope, time;
        QvLabel caption;
        EnvelopeStage EnvelopeLayout::*place;
    };

    void set(Handle& handle, double value, bool notify);
    void placeHandles(Stage& stage);
    Handle* findHandle(const juce::Component* component);
    /// Returns the area from the beginning of the stage to its time handle, including the caption below.
    juce::Rectangle<float> getCurrentArea(const Stage& stage) const;
    void addCurve(juce::Path& path, const Stage& stage) const;

    EnvelopeLayout layout{0, 0};
    Stage attack{{LabQvCircleComponent(true), &Listener::onAttackSlopeChanged, 0.5},
                 {LabQvCircleComponent(false), &Listener::onAttackChanged, 5.0},
                 QvLabel("attackLabel"),
                 &EnvelopeLayout::attack};
    Stage release{{LabQvCircleComponent(true), &Listener::onReleaseSlopeChanged, 0.5},
                  {LabQvCircleComponent(false), &Listener::onReleaseChanged, 2700.0},
                  QvLabel("releaseLabel"),
                  &EnvelopeLayout::release};
    bool releasesEnabled = false;
    juce::ListenerList<Listener> listeners;
};

} // namespace Sampler
