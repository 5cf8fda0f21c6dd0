// Owns the controllers of all pages and dialogs in an open editor, and switches between the pages.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/MasterController.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvCommanderWindow;
class QvSamplerModel;
class QvSamplerView;

class QvSamplerController : public MasterController, public Undoable, public QvControllerBubblingNode
{
public:
    explicit QvSamplerController(juce::UndoManager& instanceUndoManager);
    ~QvSamplerController() override;

    /// Call this only once. All three objects must outlive the controller. If a page can't be bound, reports the error
    /// and continues with the other pages.
    void bind(QvSamplerView& mainView, QvCommanderWindow& commanderWindow, QvSamplerModel& samplerModel);

    void onSearch(const std::string& text) override;
    void onDownloadsInProgress(bool inProgress) override;
    void onBubblingBeforeInstrumentRemoved(QvInstrumentItemController*) override;
    void onLoadingStateChanged(bool isLoading) override;

private:
    struct Children;

    void bindButtons(QvCommanderWindow& commanderWindow);
    void bindChildren(QvCommanderWindow& commanderWindow);

    /// `page` can be any page except the shop. To open the shop, use showShop().
    void showPage(juce::Component& page, bool withArticulationMap = true);
    void showShop();
    void onMixerButton();
    void onShopButton();
    void onMyLicensesButton();
    void onUserButtonOrName();
    void onDownloadsButton();
    /// Call this when the library becomes read-only or writable, and when the shop starts or finishes loading.
    void updateButtons();

    QvSamplerView* view = nullptr;
    QvSamplerModel* model = nullptr;
    bool isShopLoading = false;
    std::unique_ptr<Children> children;
};

} // namespace Sampler
