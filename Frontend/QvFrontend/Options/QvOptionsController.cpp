/*
 * Ties settings in the models to widgets in two directions. follow() passes the value of a
 * property to a function that shows it, and addComponentChangeListener() runs a function that
 * writes the widget's value back. Spinboxes and labels are updated without a notification, because
 * that would trigger the write and could replace the model's value with a rounded or limited one.
 * bind() is the entry point and hands the parts of the page to the helpers; the preload time and
 * the page size have their own, because their widgets use other units than the model.
 */
#include "QvFrontend/Options/QvOptionsController.h"

#include "QvBackend/Articulation/QvKeyswitchOptionsModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"
#include "QvBackend/Shop/QvShopModel.h"
#include "QvFrontend/Options/QvOptionsView.h"
#include "QvFrontend/Toolkit/Values/TruncateToShow.h"

namespace Sampler
{

QvOptionsController::QvOptionsController(MasterController& masterController, juce::UndoManager& instanceUndoManager)
    : PropertyController(masterController), Undoable(instanceUndoManager), controllerMapController(masterController)
{
}

void QvOptionsController::bind(QvOptionsView& view, QvSamplerModel& model)
{
    // Otherwise, the listeners of an earlier bind() would stay active next to the new ones.
    removeModelListeners();
    // Without a device manager, the page gets no audio device selector.
    if (auto* deviceManager = model.getAudioDeviceManager())
        view.addAudioDeviceSelector(*deviceManager, model.getDeviceOptions());

    auto& keys = model.getKeyswitchOptions();
    bindWidget(view.ksAreaStartLowInstrEdit, keys.ksAreaStartLowInstrument);
    bindWidget(view.ksAreaStartHighInstrEdit, keys.ksAreaStartHighInstrument);
    bindWidget(view.ksAltReleaseEdit, keys.ksAltRelease);
    bindWidget(view.ksAutoSustainMuteEdit, keys.ksAutoSustainMute);
    bindPreloading(view, model.getPreloader());
    bindAdvancedSettings(view.advancedSettingsPanel, model);
    controllerMapController.bind(view.controllerMap, model);
}

void QvOptionsController::bindPreloading(QvOptionsView& view, QvPreloaderModel& preloader)
{
    // The model counts in seconds and the widget in milliseconds: 0.25 is shown as 250.
    follow(preloader.preloadTime,
           [&](double seconds) { view.dfdPreloadBufferEdit.setValue(truncateToShow(seconds * 1000.0)); });
    addComponentChangeListener(view.dfdPreloadBufferEdit,
                               [&]
                               {
                                   // Makes each new time a separate undo step.
                                   getUndoManager().beginNewTransaction();
                                   preloader.doSetPreloadTime(view.dfdPreloadBufferEdit.getValue() / 1000.0);
                                   // Only offers the reload, and without a notification, so that
                                   // lighting the button doesn't start it.
                                   view.reloadAllPatchesButton.setToggleState(true, juce::dontSendNotification);
                                   view.reloadAllPatchesButton.setVisible(true);
                               });
    addComponentChangeListener(view.reloadAllPatchesButton,
                               [&]
                               {
                                   preloader.reloadPatches();
                                   view.reloadAllPatchesButton.setVisible(false);
                               });
}

void QvOptionsController::bindAdvancedSettings(QvAdvancedSettingsComponent& panel, QvSamplerModel& model)
{
    panel.versionLabel.setText(QvSamplerModel::getSamplerVersion(), juce::dontSendNotification);

    auto& renderer = model.getRenderer();
    bindWidget(panel.prefetchSpinbox, renderer.prefetchPageCount);
    bindWidget(panel.latencySpinbox, renderer.latencyBufferCount);
    bindWidget(panel.readerCachePageCountSpinbox, renderer.readerCachePageCount);
    bindWidget(panel.sampleCachePageCountSpinbox, renderer.sampleCachePageCount);
    bindPageSize(panel, renderer.readerCachePageSize);
    bindSwitch(panel.disableExpressionCCToggle, renderer.disableExpressionCC);
    bindSwitch(panel.lockPreloadedPagesToggle, model.lockPreloadedPages);

    auto& shop = model.getShopModel();
    bindWidget(panel.startPageURLEdit, shop.startPageURL);
    bindWidget(panel.webServiceBaseURLEdit, shop.webServiceBaseURL);
    bindWidget(panel.approvedJavascriptBaseURLEdit, shop.approvedJavascriptBaseURL);

    auto& library = model.getLibraryModel();
    // Not a plain bindSwitch(), because the library also has to be saved after the property is
    // set.
    followOnButton(library.useDefaultVariationCC, panel.useDefaultVariationCCToggle);
    addComponentChangeListener(panel.useDefaultVariationCCToggle,
                               [&]
                               {
                                   library.useDefaultVariationCC.set(
                                       panel.useDefaultVariationCCToggle.getToggleState());
                                   library.saveToFile();
                               });
}

void QvOptionsController::bindPageSize(QvAdvancedSettingsComponent& panel, Property<std::uint32_t>& bytes)
{
    auto& spinbox = panel.readerCachePageSizeSpinbox;
    follow(bytes,
           [&](std::uint32_t size)
           {
               // The spinbox holds the exponent, so 4096 bytes become 12. A size of 0 counts as 1,
               // because the logarithm of 0 is minus infinity.
               spinbox.setValue(std::log2(std::max(size, 1u)), juce::dontSendNotification);
               // Shows the real size, even if it's no power of two or lies outside the range of
               // the spinbox.
               panel.readerCachePageSizeValueLabel.setText(juce::String(size) + " bytes", juce::dontSendNotification);
           });
    // The spinbox's range of 8 to 16 keeps the shift within 32 bits. For example, 13 gives 8192.
    addComponentChangeListener(spinbox, [&] { bytes.set(1u << static_cast<int>(spinbox.getValue())); });
}

void QvOptionsController::bindWidget(QvValueEdit& edit, Property<std::uint32_t>& key)
{
    follow(key, [&edit](std::uint32_t value) { edit.setValue(truncateToShow(value)); });
    addComponentChangeListener(edit, [&] { key.set(static_cast<std::uint32_t>(edit.getValue())); });
}

/// If the engine rejects a value, the box shows the previous value again.
void QvOptionsController::bindWidget(juce::Slider& spinbox, Property<std::uint32_t>& count)
{
    // If the engine holds 20 and the box ends at 10, the box shows 10 and the engine keeps 20.
    follow(count, [&spinbox](std::uint32_t value) { spinbox.setValue(value, juce::dontSendNotification); });
    addComponentChangeListener(spinbox, [&] { count.set(static_cast<std::uint32_t>(spinbox.getValue())); });
}

void QvOptionsController::bindWidget(juce::Label& label, Property<std::string>& text)
{
    follow(text, [&label](const std::string& value) { label.setText(value, juce::dontSendNotification); });
    addComponentChangeListener(label, [&] { text.set(label.getText().toStdString()); });
}

} // namespace Sampler
