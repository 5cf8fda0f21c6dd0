// A variation of an articulation. Each variation has its own samples, and the user chooses one with a MIDI controller.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"

#include <string>

namespace Sampler
{

class QvVariationModel : public Model
{
public:
    Property<std::string> title;
    /// Saved in the project, but has no effect.
    Property<int> fromValue;

    void reset() { resetAll(title, fromValue); }

    /// Doesn't notify listeners.
    void copySettingsTo(QvVariationModel& target) const
    {
        target.title.store(title.get());
        target.fromValue.store(fromValue.get());
    }
};

} // namespace Sampler
