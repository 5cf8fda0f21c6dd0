// Finds the models that a drag description refers to, and passes them to the listener of a row.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

#include <set>

namespace Sampler
{

class QvArticulationMapDropListener;
class QvSamplerModel;

/// Refuses every drag while there is no listener. Also refuses a drag if the dragged object has been removed in the
/// meantime.
class QvArticulationMapDropTarget
{
public:
    using SourceDetails = juce::DragAndDropTarget::SourceDetails;

    explicit QvArticulationMapDropTarget(std::set<DragAndDropDataType> types) : acceptedTypes(std::move(types)) {}

    /// `instance` contains the models that can be dragged. Models from its library can be dragged too.
    void setDropListener(QvArticulationMapDropListener& newListener, const QvSamplerModel& instance);
    void removeDropListener() { listener = nullptr; }

    bool isInterestedInDrag(const SourceDetails& details) const;
    /// May delete this object. Throws the exceptions of the listener.
    void handleItemDropped(const SourceDetails& details, int insertIndex) const;

private:
    struct Dragged;
    std::optional<Dragged> findDragged(const SourceDetails& details) const;

    const std::set<DragAndDropDataType> acceptedTypes;
    QvArticulationMapDropListener* listener = nullptr;
    const QvSamplerModel* samplerModel = nullptr;
};

} // namespace Sampler
