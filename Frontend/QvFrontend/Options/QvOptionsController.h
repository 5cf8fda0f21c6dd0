// Connects the *Options* page with the models. The page always shows the current settings, even if a project or a
// command has changed them.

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

    /// Both objects must outlive the controller.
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
