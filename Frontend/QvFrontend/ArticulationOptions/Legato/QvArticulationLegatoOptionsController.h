// Ties the "Leg" page to an articulation's legato options.

#pragma once

#include "QvFrontend/ArticulationOptions/OptionController.h"

namespace Sampler
{

class QvArticulationLegatoOptionsComponent;
class QvLegatoOptionsModel;
class QvLegatoZoneModel;

/// Ties one zone, which it holds weakly, to its box.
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
    /// Zones that are added later show at the next binding.
    void bindBackend(QvLegatoOptionsModel& options, QvPatchContainer& patches);
    void unbindBackend() override;

private:
    void bindZones(const QvLegatoOptionsModel& options);

    QvArticulationLegatoOptionsComponent* view = nullptr;
    std::vector<std::unique_ptr<QvArticulationLegatoZoneController>> zones;
};

} // namespace Sampler
