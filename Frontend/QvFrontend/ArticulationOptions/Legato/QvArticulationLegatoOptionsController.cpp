/*
 * Fills the page from the legato options and keeps both in step. bindBackend() first drops the old
 * connections, then connects the switch and the slider, and finally rebuilds the grid, where each
 * existing zone gets a controller of its own.
 */
#include "QvFrontend/ArticulationOptions/Legato/QvArticulationLegatoOptionsController.h"

#include "QvBackend/Articulation/Legato/QvLegatoOptionsModel.h"
#include "QvFrontend/ArticulationOptions/Legato/QvArticulationLegatoOptionsComponent.h"

namespace Sampler
{

// Expects a new box without items, because the choices are appended to whatever it contains.
void QvArticulationLegatoZoneController::bind(const std::shared_ptr<QvLegatoZoneModel>& zone,
                                              const QvLegatoOptionsModel& options, juce::ComboBox& box)
{
    // JUCE reserves the id 0 for "nothing selected". The features below are listed only if their
    // id is positive, so they can't clash with -1.
    box.addItem("No transition", -1);
    for (const auto& feature : options.zoneTypeFeatures.snapshot())
        if (feature->id.get() > 0)
            box.addItem(feature->title.get(), feature->id.get());

    // The items must be added before this, because JUCE shows an empty text for an id that it
    // can't find.
    follow(zone->zoneTypeId, [&box](int id) { box.setSelectedId(id, juce::dontSendNotification); });
    onEdit(box,
           [&box, weakZone = std::weak_ptr(zone)]
           {
               if (const auto edited = weakZone.lock())
                   edited->zoneTypeId.set(box.getSelectedId());
           });
}

void QvArticulationLegatoOptionsController::bindBackend(QvLegatoOptionsModel& options, QvPatchContainer& patches)
{
    // The zone controllers refer to boxes that bindZones() replaces, so they have to go first.
    unbindBackend();
    // If legato is already on, the button stays enabled, so that the user can switch it off.
    view->legatoButton.setEnabled(options.legato.get() || options.canUseAdaptiveLegato.get());
    bindButton(view->legatoButton, options.legato);
    bindSlider(view->volumeSlider, options.legatoVolume, patches);
    // bindSlider() updates the slider silently, which leaves the readout unchanged. Setting the
    // slider here again makes the readout correct, whichever handler runs first.
    follow(options.legatoVolume,
           [this](float volume)
           {
               showOnSlider(view->volumeSlider, volume);
               view->showVolume();
           });
    bindZones(options);
}

void QvArticulationLegatoOptionsController::unbindBackend()
{
    OptionController::unbindBackend();
    zones.clear();
}

void QvArticulationLegatoOptionsController::bindZones(const QvLegatoOptionsModel& options)
{
    const auto velocities = options.velocityZones.size(), speeds = options.speedZones.size();
    view->setZonesCount(velocities, speeds);
    for (std::size_t velocity = 0; velocity < velocities; ++velocity)
        view->setVelZoneName(velocity, "Vel." + juce::String(velocity + 1));

    for (std::size_t speed = 0; speed < speeds; ++speed)
    {
        view->setSpeedZoneName(speed, "Speed zone " + juce::String(speed + 1));
        for (std::size_t velocity = 0; velocity < velocities; ++velocity)
        {
            // Boxes are counted from 0, but zones from 1. With 3 velocities, speed 1 and velocity
            // 2 lead to box 5 and to zone (2, 3). A combination without a zone keeps an empty,
            // disabled box.
            auto& box = view->getLegZone(speed * velocities + velocity);
            if (const auto zone = options.getLegatoZone(speed + 1, velocity + 1))
                addRow(zones).bind(zone, options, box);
            else
                box.setEnabled(false);
        }
    }
}

} // namespace Sampler
