/*
 * Manages the instruments of a collection and derives the collection's installation state from
 * them. An instrument gets a weak link to its collection when it is created. Changes of status or
 * progress arrive in the two handlers at the end, which recalculate the collection's own value
 * from all instruments and hand the change on to the parent.
 */
#include "QvBackend/Library/Series/QvLibraryCollectionModel.h"

#include "QvBackend/Library/Series/ChildLists.h"

namespace Sampler
{

QvLibraryCollectionModel::QvLibraryCollectionModel(juce::UndoManager& libraryUndoManager, ParentLink series)
    : QvLibraryNode(libraryUndoManager, std::move(series), 100)
{
}

QvLibraryCollectionModel::~QvLibraryCollectionModel()
{
    ChildLists::removeAll(instruments);
}

QvLibraryCollectionModel::Instrument QvLibraryCollectionModel::createInstrument()
{
    // weak_from_this() only gives a usable link if a shared_ptr already owns this collection, so
    // don't call this from the constructor.
    return std::make_shared<QvLibraryInstrumentModel>(getUndoManager(), weak_from_this());
}

void QvLibraryCollectionModel::removeInstrument(const Instrument& instrument)
{
    // The status is derived from the instruments, so it must be recalculated without the removed
    // one. Nothing changes if the instrument wasn't in the list.
    if (instruments.remove(instrument))
        onLibraryInstallationStatusChanged();
}

QvLibraryCollectionModel::Instrument
QvLibraryCollectionModel::tryGetInstrumentWithId(const std::string& instrumentId) const
{
    return ChildLists::findWithId(instruments, instrumentId);
}

void QvLibraryCollectionModel::reset()
{
    resetAll(id, title, subtitle, studio, city, developer, genre, keywords, bigThumbnailFilename,
             smallThumbnailFilename, thumbnailImageSignature);
    resetInstruments();
}

void QvLibraryCollectionModel::resetInstruments()
{
    ChildLists::resetAndRemoveAll(instruments);
}

bool QvLibraryCollectionModel::isInstalled() const
{
    return std::ranges::any_of(instruments.snapshot(), &QvLibraryInstrumentModel::isInstalled);
}

std::vector<QvLibraryCollectionModel::Instrument> QvLibraryCollectionModel::getSuggestedInstallationInstruments() const
{
    return ChildLists::select(instruments.snapshot(), &QvLibraryNode::isSuggested);
}

void QvLibraryCollectionModel::onLibraryInstallationStatusChanged()
{
    passStatusUp(instruments);
}

void QvLibraryCollectionModel::onLibraryInstallationProgressChanged()
{
    // Store the new mean before calling the base class, so that the parents don't calculate with
    // the old one. Every instrument counts: 100 and 50 percent give 75.
    rollUpProgress(instruments);
    QvLibraryNode::onLibraryInstallationProgressChanged();
}

} // namespace Sampler
