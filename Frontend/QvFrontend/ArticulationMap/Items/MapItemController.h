// The base of the controllers of the map's rows.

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

/// It is bound once, to a tree item that outlives it, and is deleted when its model leaves its list. That may happen
/// inside any of its handlers. Its timer watches the preloading.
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

    /// Copies the value now, and whenever it changes.
    template <typename T>
    void mirror(const Property<T>& source, Property<T>& target)
    {
        addModelChangeHandler(
            source, [&source, &target] { target.set(source.get()); }, true);
    }

    /// For what the row can also edit.
    template <typename T>
    void mirrorBothWays(Property<T>& modelValue, Property<T>& shownValue)
    {
        mirror(modelValue, shownValue);
        mirror(shownValue, modelValue);
    }

    /// The left button was released.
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
