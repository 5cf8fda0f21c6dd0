// Describes an articulation in the library. The articulation that can be played is a QvArticulationModel.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "Backend/Model/Undoable.h"
#include "QvBackend/ModelTree/QvSharedSort.h"

#include <string>

namespace Sampler
{

class QvLibraryArticulationModel : public Model, public Undoable, public QvSharedSort
{
public:
    explicit QvLibraryArticulationModel(juce::UndoManager& libraryUndoManager)
        : Undoable(libraryUndoManager), QvSharedSort(Kind::articulation)
    {
    }

    Property<std::string> id;
    Property<std::string> title;
    Property<bool> legatoActiveOnDefault{false};
    Property<bool> autoSustain{false};

    void reset() { resetAll(id, title); }
};

} // namespace Sampler
