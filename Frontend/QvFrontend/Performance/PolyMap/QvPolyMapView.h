// The poly-map circle: the articulations on one controller axis as zones whose boundaries can be dragged.

#pragma once

#include "QvFrontend/Performance/PolyMap/CircleSliders.h"
#include "QvFrontend/Toolkit/Widgets/Backgrounds.h"
#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace Sampler
{

class QvPolyMapViewListener
{
public:
    /// The value is the zone's new start divided by 127. Setting the zones reports every boundary too.
    virtual void onPolyMapZoneFromValueChanged(int zoneIndex, float normalisedFrom) = 0;

protected:
    ~QvPolyMapViewListener() = default;
};

/// Message thread only.
class QvPolyMapView : public juce::Component, private juce::Timer
{
    // First, so that they outlive the sliders.
    CenterPieceSliderLookAndFeel zoneLook;
    CenterPieceVisualizerSliderLookAndFeel visualizerLook;
    CenterPieceDynamicSliderLookAndFeel dynamicsLook;
    QvLookAndFeel crossfadeLook;

public:
    struct PolyMapZoneInfo
    {
        juce::String title;
        /// The zone's first value on the axis.
        int value = 0;

        bool operator==(const PolyMapZoneInfo&) const = default;
    };

    /// What decides the zone that a note lights.
    enum class Mode
    {
        controller = 0,
        velocity = 2
    };

    explicit QvPolyMapView(const juce::String& name);

    void addListener(QvPolyMapViewListener* listener) { listeners.add(listener); }
    void removeListener(QvPolyMapViewListener* listener) { listeners.remove(listener); }

    /// Orders them by their start, and spreads equal ones. A start below 0 counts as 0, and one above 127 gets no zone.
    void setArticulationInfo(juce::Array<PolyMapZoneInfo> infos);
    juce::Array<PolyMapZoneInfo> getArticulationInfo() const;
    void resetPolyMap() { zones.clear(); }

    void setInstrumentColour(juce::Colour colour);
    void setMode(Mode newMode);
    /// For the next layout.
    void setCenterPieceSize(int size);

    // What these light or clear shows within 50 ms, or with recolourZones().
    void highlightCircle(int index, bool isHighlighted);
    void setNoteOnVelocity(int note, int velocity);
    /// Also ends what highlightCircle() has lit.
    void setNoteOff(int note);
    void releaseAllNotes();
    bool isNoteHeld(int note) const { return noteValues.contains(note); }
    void recolourZones();

    void resized() override;

    /// The centre piece.
    juce::Slider visualizer{juce::Slider::Rotary, juce::Slider::NoTextBox};
    CustomDynamicSlider dynamicsSlider;
    SwitchButton crossfadeButton, velocityButton, ccButton;
    /// Never shown.
    SwitchButton speedButton, intervalButton;

private:
    void timerCallback() override { recolourZones(); }
    void addZone(const PolyMapZoneInfo& info, int lastValue);
    void moveBoundaryAfter(int zoneIndex);
    void highlightOnBehalfOfVelocity();
    void relightZones();
    void layOutButtons(float circleSize);

    QvColouredComponent leftLine, rightLine;
    juce::Colour instrumentColour{0xff383723};
    juce::OwnedArray<CustomSlider> zones;
    int centerPieceSize = 525;
    Mode mode = Mode::controller;
    /// The place on the axis of each held note.
    std::map<int, int> noteValues;
    juce::ListenerList<QvPolyMapViewListener> listeners;
};

} // namespace Sampler
