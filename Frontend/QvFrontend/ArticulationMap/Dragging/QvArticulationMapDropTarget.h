// Turns the description of a drag into questions and calls to a row's controller.

#pragma once

#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

#include <set>

namespace Sampler
{

class QvArticulationMapDropListener;
class QvSamplerModel;

/// It refuses everything while it has no listener, and whatever names an object that is no longer listed.
class QvArticulationMapDropTarget
{
public:
    using SourceDetails = juce::DragAndDropTarget::SourceDetails;

    explicit QvArticulationMapDropTarget(std::set<DragAndDropDataType> types) : acceptedTypes(std::move(types)) {}

    /// What is dragged is looked up in that instance and its library.
    void setDropListener(QvArticulationMapDropListener& newListener, const QvSamplerModel& instance);
    void removeDropListener() { listener = nullptr; }

    bool isInterestedInDrag(const SourceDetails& details) const;
    /// May delete this target. Throws what the listener throws.
    void handleItemDropped(const SourceDetails& details, int insertIndex) const;

private:
    struct Dragged;
    std::optional<Dragged> findDragged(const SourceDetails& details) const;

    const std::set<DragAndDropDataType> acceptedTypes;
    QvArticulationMapDropListener* listener = nullptr;
    const QvSamplerModel* samplerModel = nullptr;
};

} // namespace Sampler
