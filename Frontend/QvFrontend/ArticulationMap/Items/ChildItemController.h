// The base class of the controllers for the rows of articulations and presets.

#pragma once

#include "QvFrontend/ArticulationMap/Items/MapItemController.h"

namespace Sampler
{

class ChildItemView;

class ChildItemController : public MapItemController
{
public:
    using MapItemController::MapItemController;

    void showSelection();
    /// Shows in the row whether the articulation or preset is active. Call this regularly, because key switches
    /// activate articulations on the audio thread, and notifications from this thread can get lost.
    void showActive();

protected:
    enum class KeyRangeEnd
    {
        low,
        high
    };

    void bindChild(ChildItemView& itemView, ChildPtr childModel, InstrumentPtr instrumentModel,
                   QvSamplerModel& samplerModel);

    virtual void purge() = 0;
    virtual void requestDuplicate() = 0;
    virtual void transpose(int semitones) = 0;
    virtual void moveKeyRange(KeyRangeEnd end, int keys) = 0;
    /// Returns a value from 0 to 1.
    virtual float getPreloadProgress() const = 0;

    static constexpr int highestKey = 127;

    /// Doesn't count the articulations inside of presets.
    std::ptrdiff_t countActiveArticulations() const;

private:
    void onContextMenuClicked(int itemId) override;
    void onPreloadChanged();
    void timerCallback() override;

    ChildItemView* view = nullptr;
    ChildPtr child;
};

} // namespace Sampler
