// A collection of the library: instruments that were recorded together and are sold together.

#pragma once

#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"

namespace Sampler
{

class QvLibraryCollectionModel : public QvLibraryNode, public std::enable_shared_from_this<QvLibraryCollectionModel>
{
public:
    using Instrument = std::shared_ptr<QvLibraryInstrumentModel>;

    QvLibraryCollectionModel(juce::UndoManager& libraryUndoManager, ParentLink series);
    ~QvLibraryCollectionModel() override;

    Property<std::string> subtitle;
    Property<std::string> genre;
    Property<std::string> keywords;
    Property<std::string> developer;
    Property<std::string> city;
    Property<std::string> studio;
    /// These are full paths, not only names.
    Property<std::string> smallThumbnailFilename;
    Property<std::string> bigThumbnailFilename;
    /// The paths that "Library.json" contained when it was last read. Only used by LibraryDocument.cpp.
    std::string storedSmallThumbnail, storedBigThumbnail;
    /// Identifies the version of the picture from the shop. Empty if the picture wasn't downloaded from the shop.
    Property<std::string> thumbnailImageSignature;

    ElementList<QvLibraryInstrumentModel> instruments;

    /// Doesn't add the new instrument to the collection.
    Instrument createInstrument();
    Instrument addInstrument() { return instruments.add(createInstrument()); }
    void removeInstrument(const Instrument& instrument);
    /// Returns the first match, or null.
    Instrument tryGetInstrumentWithId(const std::string& instrumentId) const;

    void reset();
    void resetInstruments();

    /// Returns true if at least one instrument is installed.
    bool isInstalled() const;
    std::vector<Instrument> getSuggestedInstallationInstruments() const;

    std::string getSearchContent() const;
    /// Adds the installed instruments to the search index.
    void index(const std::string& seriesId, const std::string& seriesContent) const;

    void onLibraryInstallationStatusChanged() override;
    void onLibraryInstallationProgressChanged() override;
};

} // namespace Sampler
