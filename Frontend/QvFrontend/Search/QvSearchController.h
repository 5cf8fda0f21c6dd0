// Searches the library, and shows the results on the search page.

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"
#include "QvFrontend/Search/QvSearchViewArticulationSubItem.h"
#include "QvFrontend/Search/QvSearchViewInstrumentSubItem.h"

namespace Sampler
{

class QvSamplerModel;
class QvSearchView;
class QvShopModel;
struct QvIndexEntry;

class QvSearchController : public Controller,
                           public QvControllerBubblingNode,
                           private QvSearchViewArticulationSubItemComponent::Listener,
                           private QvSearchViewInstrumentSubItem::Listener
{
public:
    explicit QvSearchController(MasterController& masterController);

    /// All objects must outlive the controller.
    void bind(QvSearchView& searchView, QvSamplerModel& samplerModel, QvShopModel& shopModel);

    /// Replaces the previous results. If a result can't be read, reports the error and shows only the results before
    /// it.
    void performSearch(const std::string& text);

private:
    void addRows(const QvIndexEntry& hit);

    void entryWasDoubleClicked(const EntryIds& ids, QvLibraryInstrumentModel& instrument) override;
    void articulationWasSelected(const std::string& title, QvLibraryInstrumentModel& instrument) override;
    void itemComponentWasDoubleClicked(QvLibraryInstrumentModel& instrument) override;

    QvSearchView* view = nullptr;
    QvSamplerModel* sampler = nullptr;
};

} // namespace Sampler
