#include "QvFrontend/ArticulationOptions/RoundRobin/QvArticulationRoundRobinOptionsController.h"

#include "QvBackend/Articulation/Options/QvRoundRobinOptionsModel.h"
#include "QvFrontend/ArticulationOptions/RoundRobin/QvArticulationRoundRobinOptionsComponent.h"
#include "QvFrontend/Toolkit/Values/TruncateToShow.h"

namespace Sampler
{

void QvArticulationRoundRobinController::bind(const std::shared_ptr<QvRoundRobinModel>& shown,
                                              QvRoundRobinControl& ring, std::size_t index)
{
    roundRobin = shown;
    follow(shown->enabled, [&ring, index](bool isEnabled) { ring.setRRState(index, isEnabled); });
    follow(shown->active, [&ring, index](bool isActive) { ring.setRRPlaying(index, isActive); });
}

QvArticulationRoundRobinOptionsController::~QvArticulationRoundRobinOptionsController()
{
    if (view != nullptr)
        view->ring.removeListener(this);
}

void QvArticulationRoundRobinOptionsController::bindFrontend(QvArticulationRoundRobinOptionsComponent& pageView)
{
    view = &pageView;
    view->ring.addListener(this);
}

void QvArticulationRoundRobinOptionsController::bindBackend(QvRoundRobinOptionsModel& options)
{
    unbindBackend();
    model = &options;

    view->syllableBox.setVisible(options.canUseSyllableRR.get());
    bindCheckBox(view->randomBox, options.randomRR, &QvRoundRobinOptionsModel::doSetRandomRoundRobin);
    bindCheckBox(view->syllableBox, options.syllableRR, &QvRoundRobinOptionsModel::doSetSyllableRoundRobin);
    bindCheckBox(view->newNoteResetsBox, options.newNoteResets, &QvRoundRobinOptionsModel::doSetNewNoteResets);
    follow(options.resetAfterMS, [this](float) { view->resetAfterEdit.setValue(getShownResetTime()); });
    onEdit(view->resetAfterEdit, [this] { onResetAfterValueChanged(); });
    bindRoundRobinControllers();
}

void QvArticulationRoundRobinOptionsController::unbindBackend()
{
    OptionController::unbindBackend();
    roundRobins.clear();
    model = nullptr;
}

void QvArticulationRoundRobinOptionsController::bindCheckBox(juce::Button& box, const Property<bool>& property,
                                                             bool (QvRoundRobinOptionsModel::*doSet)(bool))
{
    followOnButton(property, box);
    onEdit(box,
           [this, &box, doSet]
           {
               getUndoManager().beginNewTransaction();
               std::invoke(doSet, model, box.getToggleState());
           });
}

void QvArticulationRoundRobinOptionsController::bindRoundRobinControllers()
{
    const auto all = model->roundRobins.snapshot();
    view->ring.setRRCount(all.size());
    for (std::size_t index = 0; index < all.size(); ++index)
        addRow(roundRobins).bind(all[index], view->ring, index);
}

int QvArticulationRoundRobinOptionsController::getShownResetTime() const
{
    return truncateToShow(model->resetAfterMS.get());
}

void QvArticulationRoundRobinOptionsController::onResetAfterValueChanged()
{
    // The edit field also calls this function if the user hasn't changed the number. In this case, keep the stored
    // value, because the field shows it without its decimals.
    if (view->resetAfterEdit.getValue() == getShownResetTime())
        return;
    getUndoManager().beginNewTransaction();
    model->doSetResetAfterMS(static_cast<float>(view->resetAfterEdit.getValue()));
}

void QvArticulationRoundRobinOptionsController::onRoundRobinStateChanged(QvRoundRobinControl&, std::size_t index,
                                                                         bool newState)
{
    const RedeployBatch batch;
    if (const auto roundRobin = index < roundRobins.size() ? roundRobins[index]->roundRobin.lock() : nullptr)
        setEnabledUnlessLast(model->roundRobins, *roundRobin, newState);
}

} // namespace Sampler
