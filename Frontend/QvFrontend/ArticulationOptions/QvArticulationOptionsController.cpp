/*
 * Splits one articulation into its option groups and gives each group to the controller of one
 * page, along with the sampler's patches where that page needs them. bindFrontend() pairs the page
 * controllers with their views. bindBackend() drops the former articulation before it binds the
 * new one, so two bindings never overlap. Between bindings, a refresh of the editor does nothing.
 */
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsController.h"

#include "QvBackend/Articulation/QvArticulationModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/ArticulationOptions/Dynamics/QvArticulationDynamicsOptionsController.h"
#include "QvFrontend/ArticulationOptions/Envelope/QvArticulationEnvelopeOptionsController.h"
#include "QvFrontend/ArticulationOptions/Legato/QvArticulationLegatoOptionsController.h"
#include "QvFrontend/ArticulationOptions/Main/QvArticulationMainOptionsController.h"
#include "QvFrontend/ArticulationOptions/QvArticulationOptionsView.h"
#include "QvFrontend/ArticulationOptions/RoundRobin/QvArticulationRoundRobinOptionsController.h"

namespace Sampler
{

// make_unique passes only the two references. The page controllers are left out there and get
// their default initialisers.
struct QvArticulationOptionsController::Pages
{
    // Members are initialised in the order of declaration, so both references must stand above the
    // page controllers that receive them.
    MasterController& master;
    juce::UndoManager& undoManager;
    QvArticulationMainOptionsController main{master, undoManager};
    QvArticulationRoundRobinOptionsController roundRobin{master, undoManager};
    QvArticulationDynamicsOptionsController dynamics{master, undoManager};
    QvArticulationEnvelopeOptionsController envelope{master, undoManager};
    QvArticulationLegatoOptionsController legato{master, undoManager};
};

QvArticulationOptionsController::QvArticulationOptionsController(MasterController& masterController,
                                                                 juce::UndoManager& instanceUndoManager)
    : Controller(masterController),
      Undoable(instanceUndoManager),
      pages(std::make_unique<Pages>(masterController, instanceUndoManager))
{
    addRefreshListener([this] { onRefresh(); });
}

// Defined here because the unique_ptr can delete Pages only where that type is complete.
QvArticulationOptionsController::~QvArticulationOptionsController() = default;

void QvArticulationOptionsController::bindFrontend(QvArticulationOptionsView& optionsView)
{
    pages->main.bindFrontend(*optionsView.mainPage);
    pages->roundRobin.bindFrontend(*optionsView.roundRobinPage);
    pages->dynamics.bindFrontend(*optionsView.dynamicsPage);
    pages->envelope.bindFrontend(*optionsView.envelopePage);
    pages->legato.bindFrontend(*optionsView.legatoPage);
}

void QvArticulationOptionsController::bindBackend(QvArticulationModel& articulation, QvInstrumentModel&,
                                                  QvSamplerModel& samplerModel)
{
    // Take shared ownership first. If the same articulation is bound again, unbindBackend() could
    // otherwise release its last owner.
    auto held = articulation.shared_from_this();
    unbindBackend();
    boundArticulation = std::move(held);
    sampler = &samplerModel;

    // Needs a name: a temporary would end at the semicolon, but the batch must last until all five
    // pages are bound.
    const RedeployBatch batch;
    auto& patches = samplerModel.getPatches();
    pages->main.bindBackend(articulation, patches);
    pages->roundRobin.bindBackend(articulation.roundRobinOptions);
    pages->dynamics.bindBackend(articulation.dynamicsOptions, patches);
    pages->envelope.bindBackend(articulation.envelopeOptions, articulation.mainOptions, patches);
    pages->legato.bindBackend(articulation.legatoOptions, patches);
}

void QvArticulationOptionsController::unbindBackend()
{
    // The pages let go first, while the articulation still exists.
    for (auto* page : std::initializer_list<OptionController*>{&pages->main, &pages->roundRobin, &pages->dynamics,
                                                               &pages->envelope, &pages->legato})
        page->unbindBackend();
    boundArticulation.reset();
}

void QvArticulationOptionsController::onRefresh()
{
    // This also covers `sampler`, which is null before the first binding and keeps its old value
    // after unbindBackend().
    if (!boundArticulation)
        return;
    sampler->updateSelectedArticulationRoundRobinsActivation();
    // Also update the "Purge" button at every refresh of the editor. When a note plays a purged articulation, the audio
    // thread switches "Purge" off, and its notification can get lost.
    pages->main.onPurgeChanged();
}

} // namespace Sampler
