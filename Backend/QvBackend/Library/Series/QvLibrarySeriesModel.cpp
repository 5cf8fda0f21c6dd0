#include "QvBackend/Library/Series/QvLibrarySeriesModel.h"

#include "QvBackend/Library/Series/ChildLists.h"

namespace Sampler
{

QvLibrarySeriesModel::QvLibrarySeriesModel(juce::UndoManager& libraryUndoManager, ParentLink library)
    : QvLibraryNode(libraryUndoManager, std::move(library), 100)
{
}

QvLibrarySeriesModel::~QvLibrarySeriesModel()
{
    ChildLists::removeAll(collections);
}

QvLibrarySeriesModel::Collection QvLibrarySeriesModel::createCollection()
{
    return std::make_shared<QvLibraryCollectionModel>(getUndoManager(), weak_from_this());
}

void QvLibrarySeriesModel::removeCollection(const Collection& collection)
{
    if (collections.remove(collection))
        onLibraryInstallationStatusChanged();
}

QvLibrarySeriesModel::Collection QvLibrarySeriesModel::tryGetCollectionWithId(const std::string& collectionId) const
{
    return ChildLists::findWithId(collections, collectionId);
}

void QvLibrarySeriesModel::reset()
{
    resetAll(id, title, genre);
    resetCollections();
}

void QvLibrarySeriesModel::resetCollections()
{
    ChildLists::resetAndRemoveAll(collections);
}

bool QvLibrarySeriesModel::isInstalled() const
{
    return std::ranges::any_of(collections.snapshot(), &QvLibraryCollectionModel::isInstalled);
}

void QvLibrarySeriesModel::onLibraryInstallationStatusChanged()
{
    passStatusUp(collections);
}

void QvLibrarySeriesModel::onLibraryInstallationProgressChanged()
{
    rollUpProgress(collections);
    QvLibraryNode::onLibraryInstallationProgressChanged();
}

} // namespace Sampler
