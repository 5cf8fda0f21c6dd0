// Fills the row of one series, and opens and closes its instrument list.

#pragma once

#include "QvFrontend/Library/Collection/QvLibraryCollectionController.h"

namespace Sampler
{

class QvLibrarySeriesModel;
class QvLibrarySeriesView;

/// It shows the collections that are installed when it is bound: at any change of those the page builds new rows.
class QvLibrarySeriesController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    /// What a new row needs to look like the one that it replaces.
    struct OpenList
    {
        std::string seriesId, collectionId;
        /// May be null.
        std::unique_ptr<juce::XmlElement> openness;
    };

    QvLibrarySeriesController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                              QvControllerBubblingNode* parentNode);

    /// Once. The view outlives the controller; the series needn't.
    void bind(QvLibrarySeriesView& seriesView, QvLibrarySeriesModel& seriesModel, QvSamplerModel& samplerModel);

    const std::vector<std::unique_ptr<QvLibraryCollectionController>>& getTiles() const { return tiles; }

    std::optional<OpenList> getOpenList() const;
    /// Nothing happens for a list of another series, or of a collection that has gone.
    void reopen(const OpenList& list);

    using QvControllerBubblingNode::onLibraryCollectionClicked;
    void onLibraryCollectionClicked(QvLibraryCollectionController* collection) override;

private:
    void addTile(QvLibraryCollectionModel& collection);
    void onTitleChanged();
    void onDescriptionChanged();
    void onBrowseButton(const QvLibraryCollectionController& tile);
    void openList(const QvLibraryCollectionController& tile, const juce::XmlElement* openness);

    QvLibrarySeriesView* view = nullptr;
    QvSamplerModel* sampler = nullptr;
    std::weak_ptr<QvLibrarySeriesModel> series;
    std::string seriesId;
    std::vector<std::unique_ptr<QvLibraryCollectionController>> tiles;
};

} // namespace Sampler
