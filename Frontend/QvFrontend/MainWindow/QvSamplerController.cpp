#include "QvFrontend/MainWindow/QvSamplerController.h"

#include "QvBackend/Console/QvConsoleModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationMap/QvArticulationMapController.h"
#include "QvFrontend/Commander/QvCommanderController.h"
#include "QvFrontend/Commander/QvCommanderWindow.h"
#include "QvFrontend/Console/QvConsoleController.h"
#include "QvFrontend/Download/QvDownloadController.h"
#include "QvFrontend/Download/QvDownloadView.h"
#include "QvFrontend/HeaderBar/QvHeaderBarController.h"
#include "QvFrontend/HeaderBar/QvHeaderBarView.h"
#include "QvFrontend/Library/QvLibraryController.h"
#include "QvFrontend/Library/QvLibraryView.h"
#include "QvFrontend/MainWindow/ProjectFileDialogs.h"
#include "QvFrontend/MainWindow/QvMessageDialogController.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"
#include "QvFrontend/MainWindow/SelectionAfterRemoval.h"
#include "QvFrontend/MissingFiles/QvMissingFilesController.h"
#include "QvFrontend/Mixer/QvMixerController.h"
#include "QvFrontend/Mixer/QvMixerView.h"
#include "QvFrontend/Options/QvOptionsController.h"
#include "QvFrontend/Options/QvOptionsView.h"
#include "QvFrontend/Performance/QvPerformanceController.h"
#include "QvFrontend/Performance/QvPerformanceView.h"
#include "QvFrontend/ReadonlyTooltip.h"
#include "QvFrontend/Search/QvSearchController.h"
#include "QvFrontend/Search/QvSearchView.h"
#include "QvFrontend/Shop/QvShopController.h"
#include "QvFrontend/Shop/QvShopView.h"

namespace Sampler
{
namespace
{

juce::String getVersionText()
{
    const std::string build = QvBackendConstants::Version::BUILD_IDENTIFIER;
    return QvSamplerModel::getSamplerVersion() + (build.empty() ? build : "-" + build);
}

} // namespace

struct QvSamplerController::Children
{
    QvSamplerController& top;
    juce::UndoManager& undoManager = top.getUndoManager();

    QvCommanderController commander{top};
    QvHeaderBarController headerBar{top, undoManager, &top};
    QvArticulationMapController articulationMap{top, undoManager, &top};
    QvLibraryController library{top, undoManager};
    QvOptionsController options{top, undoManager};
    QvMixerController mixer{top, undoManager};
    QvShopController shop{top, &top};
    QvConsoleController console{top, undoManager};
    QvDownloadController download{top, undoManager, &top};
    QvPerformanceController performance{top, undoManager};
    QvMessageDialogController messageDialog{top, undoManager};
    QvSearchController search{top};
    QvMissingFilesController missingFiles{top};
    std::optional<ProjectFileDialogs> projectFiles{};
};

QvSamplerController::QvSamplerController(juce::UndoManager& instanceUndoManager)
    : Undoable(instanceUndoManager), QvControllerBubblingNode(nullptr), children(std::make_unique<Children>(*this))
{
}

QvSamplerController::~QvSamplerController()
{
    stopTimer();
    removeModelListeners();
    if (view != nullptr)
        view->onActiveViewChanged = nullptr;
}

void QvSamplerController::bind(QvSamplerView& mainView, QvCommanderWindow& commanderWindow,
                               QvSamplerModel& samplerModel)
{
    view = &mainView;
    model = &samplerModel;
    view->setupCreditWindow(getVersionText());
    // When the user leaves the shop page, don't treat the shop as loading any more, because its page may never finish
    // loading.
    view->onActiveViewChanged = [this] { onLoadingStateChanged(isShopLoading && view->isActiveView(*view->shopView)); };

    children->projectFiles.emplace(*view, *model);
    bindButtons(commanderWindow);
    children->missingFiles.bind(*view, *model);
    addModelHandler(model->getDownloader().downloadsPrepared, &QvSamplerController::onDownloadsButton);
    addModelHandler(model->instruments.removed, [this](std::size_t index) { selectAfterRemoval(*model, index); });
    addModelChangeHandler(model->getLibraryModel().readonly, &QvSamplerController::updateButtons, true);
    bindChildren(commanderWindow);
}

void QvSamplerController::bindButtons(QvCommanderWindow& commanderWindow)
{
    auto& header = *view->headerBar;
    const std::pair<juce::Button&, Callback> handlers[] = {
        {header.openButton, [this] { children->projectFiles->onOpenFileButton(); }},
        {header.saveButton, [this] { children->projectFiles->onSaveFileButton(); }},
        {view->libraryButton, [this] { showPage(*view->libraryView); }},
        {view->mixerButton, [this] { onMixerButton(); }},
        {view->performanceButton, [this] { showPage(*view->performanceView); }},
        {view->storeButton, [this] { onShopButton(); }},
        {view->myLicensesButton, [this] { onMyLicensesButton(); }},
        {view->optionsButton, [this] { showPage(*view->optionsView); }},
        {view->downloadsButton, [this] { onDownloadsButton(); }},
        {header.userButton, [this] { onUserButtonOrName(); }},
        {header.userNameButton, [this] { onUserButtonOrName(); }},
        {view->commanderButton, [this, &commanderWindow] { commanderWindow.toggle(*view); }},
    };
    for (const auto& [button, handler] : handlers)
        addComponentSubmitListener(button, handler);
}

void QvSamplerController::bindChildren(QvCommanderWindow& commanderWindow)
{
    auto& library = model->getLibraryModel();
    auto& shop = model->getShopModel();
    auto& console = model->getConsoleModel();
    const Callback bindings[] = {
        [&] { children->headerBar.bind(*view->headerBar, *model); },
        [&] { children->articulationMap.bind(*view->articulationMapView, *model); },
        [&] { children->commander.bind(commanderWindow, *view, *model); },
        [&] { children->library.bind(*view->libraryView, library, *model); },
        [&] { children->performance.bind(*view->performanceView, *model); },
        [&] { children->mixer.bind(*view->mixerView, *model); },
        [&] { children->shop.bind(*view->shopView, *model); },
        [&] { children->options.bind(*view->optionsView, *model); },
        [&] { children->download.bind(*view->downloadView, model->getDownloader(), *model, library, shop); },
        [&] { children->console.bind(*view->consoleView, console); },
        [&] { children->search.bind(*view->searchView, *model, shop); },
        [&] { children->messageDialog.bind(*view, *view->messageDialogView, console); },
    };

    // Opening the window must not change the project. So prevent the instruments from recalculating their poly maps
    // while the pages are being bound.
    model->instrumentInitLock(true);
    const juce::ScopeGuard unlock{[this] { model->instrumentInitLock(false); }};
    for (const auto& bindChild : bindings)
        runAndReport(bindChild);
}

void QvSamplerController::showPage(juce::Component& page, bool withArticulationMap)
{
    children->shop.onNonShopViewButton();
    view->setActiveView(page, withArticulationMap);
}

void QvSamplerController::showShop()
{
    view->setActiveView(*view->shopView, false);
}

void QvSamplerController::onMixerButton()
{
    showPage(*view->mixerView);
    children->mixer.unwrapAllInstruments();
}

void QvSamplerController::onShopButton()
{
    showShop();
    children->shop.onMainShopButton();
    updateButtons();
}

void QvSamplerController::onMyLicensesButton()
{
    showShop();
    children->shop.onMyLicensesButton();
    updateButtons();
}

void QvSamplerController::onUserButtonOrName()
{
    children->shop.onUserAccount();
    showShop();
}

void QvSamplerController::onDownloadsButton()
{
    showPage(*view->downloadView, false);
}

void QvSamplerController::onSearch(const std::string& text)
{
    children->search.performSearch(text);
    showPage(*view->searchView);
}

void QvSamplerController::onDownloadsInProgress(bool inProgress)
{
    view->downloadsDrawing.setInProgress(inProgress);
}

void QvSamplerController::onBubblingBeforeInstrumentRemoved(QvInstrumentItemController*)
{
    if (model->instruments.size() <= 1 && !model->remapping)
        view->setActiveView(*view->libraryView, true);
}

void QvSamplerController::onLoadingStateChanged(bool isLoading)
{
    isShopLoading = isLoading;
    updateButtons();
}

void QvSamplerController::updateButtons()
{
    using Buttons = std::initializer_list<juce::Button*>;
    const bool isWaiting = isShopLoading && view->isActiveView(*view->shopView);
    const bool isReadonly = model->getLibraryModel().isReadonly();
    const Buttons userButtons{&view->headerBar->userButton, &view->headerBar->userNameButton};
    const Buttons onlineButtons{&view->storeButton, &view->myLicensesButton, &view->downloadsButton};

    for (const auto& buttons : {userButtons, onlineButtons})
        for (auto* button : buttons)
        {
            button->setEnabled(!isReadonly);
            button->setTooltip(getReadonlyTooltip(isReadonly));
        }

    view->updatePageButtons();
    if (isWaiting)
        for (auto* button : {&view->storeButton, &view->myLicensesButton})
            button->setToggleState(false, juce::dontSendNotification);
}

} // namespace Sampler
