// The top controller of an open editor.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/MasterController.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvCommanderWindow;
class QvSamplerModel;
class QvSamplerView;

/// Owns one controller for each page and dialog, binds them, and switches between the pages.
class QvSamplerController : public MasterController, public Undoable, public QvControllerBubblingNode
{
public:
    explicit QvSamplerController(juce::UndoManager& instanceUndoManager);
    ~QvSamplerController() override;

    /// Once. All three outlive the controller. A child that fails to bind is reported, and the others are bound.
    void bind(QvSamplerView& mainView, QvCommanderWindow& commanderWindow, QvSamplerModel& samplerModel);

    void onSearch(const std::string& text) override;
    void onDownloadsInProgress(bool inProgress) override;
    void onBubblingBeforeInstrumentRemoved(QvInstrumentItemController*) override;
    void onLoadingStateChanged(bool isLoading) override;

private:
    struct Children;

    void bindButtons(QvCommanderWindow& commanderWindow);
    void bindChildren(QvCommanderWindow& commanderWindow);

    /// Any page but the shop.
    void showPage(juce::Component& page, bool withArticulationMap = true);
    void showShop();
    void onMixerButton();
    void onShopButton();
    void onMyLicensesButton();
    void onUserButtonOrName();
    void onDownloadsButton();
    /// Follows the read-only flag and the shop's loading state.
    void updateButtons();

    QvSamplerView* view = nullptr;
    QvSamplerModel* model = nullptr;
    bool isShopLoading = false;
    std::unique_ptr<Children> children;
};

} // namespace Sampler
