// Describes a preset in the library. The preset that can be played is a QvPolyMapPresetModel.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "Backend/Model/Undoable.h"
#include "QvBackend/ModelTree/QvSharedSort.h"

#include <string>

namespace Sampler
{

class QvLibraryPolyMapPresetModel : public Model, public Undoable, public QvSharedSort
{
public:
    explicit QvLibraryPolyMapPresetModel(juce::UndoManager& libraryUndoManager)
        : Undoable(libraryUndoManager), QvSharedSort(Kind::polyMapPreset)
    {
    }

    Property<std::string> id;
    Property<std::string> title;
    Property<int> insertAfterArticIdx{-1};

    void reset() { resetAll(id, title); }
};

} // namespace Sampler
