// Keeps a tile in step with its collection.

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

    /// Once. The tile outlives the controller; the collection needn't.
    void bind(QvLibraryCollectionView& tile, QvLibraryCollectionModel& collectionModel, QvSamplerModel& samplerModel);

    QvLibraryCollectionView& getView() const { return *view; }
    const std::weak_ptr<QvLibraryCollectionModel>& getCollection() const { return collection; }

    /// As one new instrument. Failures are reported.
    void loadInstrumentIntoSampler(const QvLibraryInstrumentModel& instrument);

private:
    void showCollection();
    void onReadonlyFlagSet();

    QvLibraryCollectionView* view = nullptr;
    QvSamplerModel* sampler = nullptr;
    std::weak_ptr<QvLibraryCollectionModel> collection;
};

} // namespace Sampler
