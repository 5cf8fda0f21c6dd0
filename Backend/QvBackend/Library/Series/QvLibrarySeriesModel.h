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

    /// Doesn't add the new collection to the series.
    Collection createCollection();
    Collection addCollection() { return collections.add(createCollection()); }
    void removeCollection(const Collection& collection);
    /// Returns the first match, or null.
    Collection tryGetCollectionWithId(const std::string& collectionId) const;

    /// Deletes the files of a collection, but doesn't change the library. Returns the microphone positions whose files
    /// couldn't be deleted, with the reasons. The caller should then remove the other positions of this collection from
    /// the library.
    ///
    /// If a position is in its own folder (see OwnFolder.h), the whole folder is deleted. Otherwise, only the files of
    /// the position are deleted.
    ///
    /// Throws `QvFileError` if an instrument of this collection is being installed or is in use. In this case, nothing
    /// is deleted.
    ///
    /// Deleting can take a long time, so any thread may call this function. `onFile` is called before each file is
    /// deleted. `stop` cancels the deletion. The positions that remain are then in the result too.
    std::map<MicPosition, std::string>
    deleteCollectionFromDisk(const Collection& collection, const std::stop_token& stop = {},
                             const std::function<void(const std::string& file)>& onFile = {}) const;

    void reset();
    void resetCollections();

    /// Returns true if at least one instrument is installed.
    bool isInstalled() const;

    std::string getSearchContent() const;
    /// Adds the installed instruments to the search index.
    void index() const;

    void onLibraryInstallationStatusChanged() override;
    void onLibraryInstallationProgressChanged() override;
};

} // namespace Sampler
