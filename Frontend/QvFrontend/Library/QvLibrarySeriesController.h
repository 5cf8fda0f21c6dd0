// Shows one series on the library page, and opens and closes the instrument list of its collections.

#pragma once

#include "QvFrontend/Library/Collection/QvLibraryCollectionController.h"

namespace Sampler
{

class QvLibrarySeriesModel;
class QvLibrarySeriesView;

/// Shows only the collections that are installed when bind() is called. When collections are installed or removed
/// later, the library page creates new controllers.
class QvLibrarySeriesController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    /// Describes the instrument list that is open. When the page is created again, the new controller uses this to open
    /// the same list.
    struct OpenList
    {
        std::string seriesId, collectionId;
        /// Describes which rows of the list are open. May be null.
        std::unique_ptr<juce::XmlElement> openness;
    };

    QvLibrarySeriesController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                              QvControllerBubblingNode* parentNode);

    /// Call this only once. The view must outlive the controller. The series may be destroyed earlier.
    void bind(QvLibrarySeriesView& seriesView, QvLibrarySeriesModel& seriesModel, QvSamplerModel& samplerModel);

    const std::vector<std::unique_ptr<QvLibraryCollectionController>>& getTiles() const { return tiles; }

    std::optional<OpenList> getOpenList() const;
    /// Does nothing if the list belongs to another series, or if its collection is no longer installed.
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
