// The base class of the controllers for the rows of the articulation map.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/ArticulationMap/Dragging/QvArticulationMapDropListener.h"
#include "QvFrontend/ArticulationMap/Editing/Children.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class MapItemView;
struct MapItemState;

/// Each controller belongs to one row of the articulation map. The row must outlive the controller. Call bindItem()
/// only once.
///
/// When a model is removed, its controller is deleted immediately. So if a function of the controller removes the
/// model, it must not use any members afterwards.
///
/// Derived classes use the timer to check how many samples of the row's model have already been preloaded.
class MapItemController : public Controller,
                          public Undoable,
                          public QvControllerBubblingNode,
                          public QvArticulationMapDropListener,
                          protected juce::Timer
{
public:
    MapItemController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                      QvControllerBubblingNode* parentNode);

    const InstrumentPtr& getInstrumentModel() const { return instrument; }

protected:
    static constexpr float preloadComplete = 0.999f;

    void bindItem(MapItemView& view, MapItemState& state, InstrumentPtr instrumentModel, QvSamplerModel& samplerModel);

    /// Copies the value now, and after each change.
    template <typename T>
    void mirror(const Property<T>& source, Property<T>& target)
    {
        addModelChangeHandler(
            source, [&source, &target] { target.set(source.get()); }, true);
    }

    /// Keeps both values equal, whichever of them changes. Use this for values that the user can change in the
    /// articulation map.
    template <typename T>
    void mirrorBothWays(Property<T>& modelValue, Property<T>& shownValue)
    {
        mirror(modelValue, shownValue);
        mirror(shownValue, modelValue);
    }

    /// Called when the left mouse button is released.
    virtual void onClick(juce::ModifierKeys modifiers) = 0;
    virtual void onContextMenuClicked(int itemId) = 0;
    virtual void requestRemoval() = 0;

    bool isInstrumentSelected() const;
    bool isSameInstrumentAs(const QvLibraryInstrumentModel& libraryInstrument) const;

    InstrumentPtr instrument;
    QvSamplerModel* sampler = nullptr;

private:
    void onMouseUp(const juce::MouseEvent& event);
    void onKeyPress(const juce::KeyPress& key);
};

} // namespace Sampler
