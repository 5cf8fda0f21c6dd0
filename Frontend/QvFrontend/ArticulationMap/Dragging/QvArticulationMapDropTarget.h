// A part of the articulation map onto which the user can drop something. When this happens, finds the dropped models
// and passes them to a listener.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

#include <set>

namespace Sampler
{

class QvArticulationMapDropListener;
class QvSamplerModel;

/// Refuses a drag if there is no listener, or if the dragged object has been removed since the drag began.
class QvArticulationMapDropTarget
{
public:
    using SourceDetails = juce::DragAndDropTarget::SourceDetails;

    explicit QvArticulationMapDropTarget(std::set<DragAndDropDataType> types) : acceptedTypes(std::move(types)) {}

    /// `instance` contains the library and the loaded instruments from which the user can drag objects.
    void setDropListener(QvArticulationMapDropListener& newListener, const QvSamplerModel& instance);
    void removeDropListener() { listener = nullptr; }

    bool isInterestedInDrag(const SourceDetails& details) const;
    /// Passes the dropped object to the listener, which may delete this drop target. Doesn't catch exceptions of the
    /// listener.
    void handleItemDropped(const SourceDetails& details, int insertIndex) const;

private:
    struct Dragged;
    std::optional<Dragged> findDragged(const SourceDetails& details) const;

    const std::set<DragAndDropDataType> acceptedTypes;
    QvArticulationMapDropListener* listener = nullptr;
    const QvSamplerModel* samplerModel = nullptr;
};

} // namespace Sampler
