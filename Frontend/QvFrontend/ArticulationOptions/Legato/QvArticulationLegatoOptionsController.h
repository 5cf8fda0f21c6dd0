// Connects the "Leg" page to the legato options of an articulation.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionController.h"

namespace Sampler
{

class QvArticulationLegatoOptionsComponent;
class QvLegatoOptionsModel;
class QvLegatoZoneModel;

/// Connects a legato zone to its box on the page. Doesn't keep the zone alive.
class QvArticulationLegatoZoneController : public OptionController
{
public:
    using OptionController::OptionController;

    void bind(const std::shared_ptr<QvLegatoZoneModel>& zone, const QvLegatoOptionsModel& options, juce::ComboBox& box);
};

class QvArticulationLegatoOptionsController : public OptionController
{
public:
    using OptionController::OptionController;

    void bindFrontend(QvArticulationLegatoOptionsComponent& pageView) { view = &pageView; }
    /// If zones are added later, call this again to show them.
    void bindBackend(QvLegatoOptionsModel& options, QvPatchContainer& patches);
    void unbindBackend() override;

private:
    void bindZones(const QvLegatoOptionsModel& options);

    QvArticulationLegatoOptionsComponent* view = nullptr;
    std::vector<std::unique_ptr<QvArticulationLegatoZoneController>> zones;
};

} // namespace Sampler
