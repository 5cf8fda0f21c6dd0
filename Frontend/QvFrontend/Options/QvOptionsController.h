// Ties the "Options" page to the instance. The page always shows what the instance uses, wherever it was changed.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/PropertyController.h"
#include "QvFrontend/Options/ControllerMap/QvOptionsControllerMapController.h"

namespace Sampler
{

class QvAdvancedSettingsComponent;
class QvOptionsView;
class QvPreloaderModel;
class QvValueEdit;

class QvOptionsController : public PropertyController, public Undoable
{
public:
    QvOptionsController(MasterController& masterController, juce::UndoManager& instanceUndoManager);

    /// Both outlive the controller.
    void bind(QvOptionsView& view, QvSamplerModel& model);

private:
    void bindPreloading(QvOptionsView& view, QvPreloaderModel& preloader);
    void bindAdvancedSettings(QvAdvancedSettingsComponent& panel, QvSamplerModel& model);
    void bindPageSize(QvAdvancedSettingsComponent& panel, Property<std::uint32_t>& bytes);

    void bindWidget(QvValueEdit& edit, Property<std::uint32_t>& key);
    void bindWidget(juce::Slider& spinbox, Property<std::uint32_t>& count);
    void bindWidget(juce::Label& label, Property<std::string>& text);

    QvOptionsControllerMapController controllerMapController;
};

} // namespace Sampler
