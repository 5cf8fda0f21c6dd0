// A collection of the library: the instruments that were recorded and sold together.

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
    /// Whole paths.
    Property<std::string> smallThumbnailFilename;
    Property<std::string> bigThumbnailFilename;
    /// Those that "Library.json" had when it was read last. Only the library's loading uses them.
    std::string storedSmallThumbnail, storedBigThumbnail;
    /// Set once the thumbnails have come from the shop.
    Property<std::string> thumbnailImageSignature;

    ElementList<QvLibraryInstrumentModel> instruments;

    /// Does not add it.
    Instrument createInstrument();
    Instrument addInstrument() { return instruments.add(createInstrument()); }
    void removeInstrument(const Instrument& instrument);
    /// The first match, or null.
    Instrument tryGetInstrumentWithId(const std::string& instrumentId) const;

    void reset();
    void resetInstruments();

    /// Some instrument is.
    bool isInstalled() const;
    std::vector<Instrument> getSuggestedInstallationInstruments() const;

    std::string getSearchContent() const;
    /// Adds the installed instruments to the search index.
    void index(const std::string& seriesId, const std::string& seriesContent) const;

    void onLibraryInstallationStatusChanged() override;
    void onLibraryInstallationProgressChanged() override;
};

} // namespace Sampler
