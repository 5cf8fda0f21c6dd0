/*
 * Connects the controls of the "Dyn" page to the model. bindBackend first drops the previous
 * connections, then binds the fixed controls, and finally creates one button and one row
 * controller for each dynamic layer. Most controls map to one setting, but the filter check box
 * also writes the filter range.
 */
#include "QvFrontend/ArticulationOptions/Dynamics/QvArticulationDynamicsOptionsController.h"

#include "QvBackend/Articulation/Options/QvDynamicsOptionsModel.h"
#include "QvFrontend/ArticulationOptions/Dynamics/QvArticulationDynamicsOptionsComponent.h"

namespace Sampler
{

void QvArticulationDynamicLayerController::bind(const std::shared_ptr<QvDynamicLayerModel>& layer, juce::Button& button,
                                                const QvDynamicsOptionsModel& options)
{
    followOnButton(layer->enabled, button);
    onEdit(button,
           [&, weakLayer = std::weak_ptr(layer)]
           {
               // The handler holds only a weak pointer to the layer, so a click does nothing if
               // the layer is gone. It refers to `button` and `options` directly, so both must
               // outlive the connection.
               const auto edited = weakLayer.lock();
               if (!edited)
                   return;
               setEnabledUnlessLast(options.dynamicLayers, *edited, button.getToggleState());
               // The click has already toggled the button. Show the state of the model again, in
               // case the layer had to stay enabled.
               button.setToggleState(edited->enabled.get(), juce::dontSendNotification);
           });
}

void QvArticulationDynamicsOptionsController::bindBackend(QvDynamicsOptionsModel& options, QvPatchContainer& patches)
{
    // Do this before setLayersCount, which deletes the buttons that the old row controllers refer
    // to.
    unbindBackend();
    // This box is the lowest of the four, so hiding it leaves no gap between the others.
    view->conSordinoBox.setVisible(!options.conSordinoBands.empty());
    bindButton(view->nienteBox, options.niente);
    bindButton(view->softLowLayerBox, options.softLowLayer);
    bindButton(view->conSordinoBox, options.conSordino);
    followOnButton(options.cutOffFilter, view->cutOffFilterBox);
    onEdit(view->cutOffFilterBox, [this, &options] { onCutOffFilterCheckboxChanged(options); });
    bindSlider(view->filterRangeSlider, options.filterRange, patches);
    bindSlider(view->volumeRangeSlider, options.volumeRange, patches);

    // Use one snapshot for the count and the loop, so that each index has a button. getLayerButton
    // throws for other indexes.
    const auto all = options.dynamicLayers.snapshot();
    view->setLayersCount(all.size());
    for (std::size_t index = 0; index < all.size(); ++index)
    {
        view->setLayerName(index, all[index]->title.get());
        addRow(layers).bind(all[index], view->getLayerButton(index), options);
    }
}

void QvArticulationDynamicsOptionsController::unbindBackend()
{
    OptionController::unbindBackend();
    layers.clear();
}

void QvArticulationDynamicsOptionsController::onCutOffFilterCheckboxChanged(QvDynamicsOptionsModel& options)
{
    const bool isOn = view->cutOffFilterBox.getToggleState();
    // Store the range that the slider shows before the filter is turned on, so that the filter
    // starts with this range. Turning it off leaves the range unchanged.
    if (isOn)
        options.filterRange.set(static_cast<float>(view->filterRangeSlider.getValue()));
    options.cutOffFilter.set(isOn);
}

} // namespace Sampler
