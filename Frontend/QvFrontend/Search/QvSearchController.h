// Searches the library and fills the search page.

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

    /// They outlive the controller.
    void bind(QvSearchView& searchView, QvSamplerModel& samplerModel, QvShopModel& shopModel);

    /// Replaces the rows, which then stay until the next search. After a failure the page has those before it.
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
