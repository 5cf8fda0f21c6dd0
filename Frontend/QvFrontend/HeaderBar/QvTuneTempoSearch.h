// The part of the header bar with the master tuning, the tempo and the search field.

#pragma once

#include "QvFrontend/HeaderBar/QvSearchBox.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvTuneTempoSearch : public juce::Component
{
public:
    /// Notified when the user changes the tuning or the tempo with the mouse wheel or by dragging. `delta` is positive
    /// for an upward movement.
    class Listener
    {
    public:
        virtual ~Listener() = default;
        virtual void tuneAdjusted(double delta) = 0;
        virtual void tempoAdjusted(double delta) = 0;
    };

    QvTuneTempoSearch();

    void addListener(Listener* listener) { listeners.add(listener); }
    void removeListener(Listener* listener) { listeners.remove(listener); }

    /// If `isSynced` is true, shows the tempo of the host. Otherwise, shows the label in which the user can edit the
    /// tempo.
    void showSyncToHost(bool isSynced);

    void paint(juce::Graphics& graphics) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent&) override { lastDragDistance = 0; }
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel) override;

    QvLabel tuneLabel{{}, "440Hz"}, tempoLabel{{}, "120 BPM"}, hostTempoLabel{{}, "120 BPM"};
    juce::ImageButton syncToHostButton{"SyncToHost"};
    QvSearchBox searchBox;

private:
    void adjust(const juce::Component* label, int units);

    const std::unique_ptr<juce::Drawable> tuningSymbol, tempoSymbol;
    int lastDragDistance = 0;
    juce::ListenerList<Listener> listeners;
};

} // namespace Sampler
