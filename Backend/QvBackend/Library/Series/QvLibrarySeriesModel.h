// A series of collections: the top level of the library.

#pragma once

#include "QvBackend/Library/Series/QvLibraryCollectionModel.h"

#include <map>

namespace Sampler
{

class QvLibrarySeriesModel : public QvLibraryNode, public std::enable_shared_from_this<QvLibrarySeriesModel>
{
public:
    using Collection = std::shared_ptr<QvLibraryCollectionModel>;
    using MicPosition = QvLibraryInstrumentModel::MicPosition;

    QvLibrarySeriesModel(juce::UndoManager& libraryUndoManager, ParentLink library);
    ~QvLibrarySeriesModel() override;

    Property<std::string> genre;

    ElementList<QvLibraryCollectionModel> collections;

    /// Does not add it.
    Collection createCollection();
    Collection addCollection() { return collections.add(createCollection()); }
    void removeCollection(const Collection& collection);
    /// The first match, or null.
    Collection tryGetCollectionWithId(const std::string& collectionId) const;

    /// Deletes the collection's content and changes no model: the caller then takes it out of the library, but for the
    /// positions that are returned, each with the reason why it could not be deleted. Only a position's own folder
    /// (`OwnFolder.h`) goes whole; from any other, just its file and archives. Throws `QvFileError`, with nothing
    /// deleted, while an instrument is being installed or is in use. Large content takes long, so any thread may do it,
    /// is told of each file before that goes, and may be stopped between two of them.
    std::map<MicPosition, std::string>
    deleteCollectionFromDisk(const Collection& collection, const std::stop_token& stop = {},
                             const std::function<void(const std::string& file)>& onFile = {}) const;

    void reset();
    void resetCollections();

    /// Some collection is.
    bool isInstalled() const;

    std::string getSearchContent() const;
    /// Adds the installed instruments to the search index.
    void index() const;

    void onLibraryInstallationStatusChanged() override;
    void onLibraryInstallationProgressChanged() override;
};

} // namespace Sampler
