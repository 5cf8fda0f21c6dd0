// Controls the tile of one collection on the library page. When the collection changes, updates the texts and the
// picture of the tile.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvLibraryCollectionModel;
class QvLibraryCollectionView;
class QvLibraryInstrumentModel;
class QvSamplerModel;

class QvLibraryCollectionController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    QvLibraryCollectionController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                  QvControllerBubblingNode* parentNode);

    /// Call this only once. The tile must outlive the controller. The collection may be destroyed earlier.
    void bind(QvLibraryCollectionView& tile, QvLibraryCollectionModel& collectionModel, QvSamplerModel& samplerModel);

    QvLibraryCollectionView& getView() const { return *view; }
    const std::weak_ptr<QvLibraryCollectionModel>& getCollection() const { return collection; }

    /// Loads an instrument of the library into the player, with all its articulations and presets. Reports errors
    /// instead of throwing exceptions.
    void loadInstrumentIntoSampler(const QvLibraryInstrumentModel& instrument);

private:
    void showCollection();
    void onReadonlyFlagSet();

    QvLibraryCollectionView* view = nullptr;
    QvSamplerModel* sampler = nullptr;
    std::weak_ptr<QvLibraryCollectionModel> collection;
};

} // namespace Sampler
