// The poly-map circle. It shows which articulation plays at which velocity, or at which value of a controller. Each
// articulation has a zone, and the user can drag the boundaries between the zones.

#pragma once

#include "QvFrontend/Performance/PolyMap/CircleSliders.h"
#include "QvFrontend/Toolkit/Widgets/Backgrounds.h"
#include "QvFrontend/Toolkit/Widgets/SwitchButton.h"

namespace Sampler
{

class QvPolyMapViewListener
{
public:
    /// `normalisedFrom` is the new start of the zone, from 0 to 1. This function is also called for every boundary when
    /// setArticulationInfo() is called.
    virtual void onPolyMapZoneFromValueChanged(int zoneIndex, float normalisedFrom) = 0;

protected:
    ~QvPolyMapViewListener() = default;
};

/// Message thread only.
class QvPolyMapView : public juce::Component, private juce::Timer
{
    // Declared first, because the sliders use these objects until they are destroyed.
    CenterPieceSliderLookAndFeel zoneLook;
    CenterPieceVisualizerSliderLookAndFeel visualizerLook;
    CenterPieceDynamicSliderLookAndFeel dynamicsLook;
    QvLookAndFeel crossfadeLook;

public:
    struct PolyMapZoneInfo
    {
        juce::String title;
        /// The first value of the zone, from 0 to 127.
        int value = 0;

        bool operator==(const PolyMapZoneInfo&) const = default;
    };

    /// Decides which zone a note highlights: the zone of the current controller value, or the zone of the note's
    /// velocity.
    enum class Mode
    {
        controller = 0,
        velocity = 2
    };

    explicit QvPolyMapView(const juce::String& name);

    void addListener(QvPolyMapViewListener* listener) { listeners.add(listener); }
    void removeListener(QvPolyMapViewListener* listener) { listeners.remove(listener); }

    /// Sorts the zones by their start values, and moves zones with the same start apart. A start below 0 becomes 0.
    /// Zones that start above 127 are ignored.
    void setArticulationInfo(juce::Array<PolyMapZoneInfo> infos);
    juce::Array<PolyMapZoneInfo> getArticulationInfo() const;
    void resetPolyMap() { zones.clear(); }

    void setInstrumentColour(juce::Colour colour);
    void setMode(Mode newMode);
    /// The new size is used at the next call of resized().
    void setCenterPieceSize(int size);

    // The functions below change the colours after 50 ms, or when recolourZones() is called.
    void highlightCircle(int index, bool isHighlighted);
    void setNoteOnVelocity(int note, int velocity);
    /// Call this when a note ends. Its zone is no longer highlighted, unless it is also the zone of another held note.
    /// This function also removes the highlights that highlightCircle() has set.
    void setNoteOff(int note);
    void releaseAllNotes();
    bool isNoteHeld(int note) const { return noteValues.contains(note); }
    void recolourZones();

    void resized() override;

    /// Shows the current controller value, in the centre of the circle.
    juce::Slider visualizer{juce::Slider::Rotary, juce::Slider::NoTextBox};
    CustomDynamicSlider dynamicsSlider;
    SwitchButton crossfadeButton, velocityButton, ccButton;
    /// The page doesn't show these two buttons at the moment, but QvPolyMapController already connects them with the
    /// instrument.
    SwitchButton speedButton, intervalButton;

private:
    void timerCallback() override { recolourZones(); }
    void addZone(const PolyMapZoneInfo& info, int lastValue);
    void moveBoundaryAfter(int zoneIndex);
    void highlightOnBehalfOfVelocity();
    void updateZoneHighlights();
    void layOutButtons(float circleSize);

    QvColouredComponent leftLine, rightLine;
    juce::Colour instrumentColour{0xff383723};
    juce::OwnedArray<CustomSlider> zones;
    int centerPieceSize = 525;
    Mode mode = Mode::controller;
    /// For each held note, the controller value or the velocity that decides which zone the note highlights.
    std::map<int, int> noteValues;
    juce::ListenerList<QvPolyMapViewListener> listeners;
};

} // namespace Sampler
