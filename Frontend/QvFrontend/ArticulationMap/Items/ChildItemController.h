// The base of the controllers of articulations' and poly-map presets' rows.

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
    /// Key switches change it on the audio thread, whose notifications may get lost.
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
    /// From 0 to 1.
    virtual float getPreloadProgress() const = 0;

    static constexpr int highestKey = 127;

    /// The presets' members don't count.
    std::ptrdiff_t countActiveArticulations() const;

private:
    void onContextMenuClicked(int itemId) override;
    void onPreloadChanged();
    void timerCallback() override;

    ChildItemView* view = nullptr;
    ChildPtr child;
};

} // namespace Sampler
