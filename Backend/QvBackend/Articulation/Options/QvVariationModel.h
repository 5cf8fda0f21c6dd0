// One of the sets of samples among which the variation controller chooses.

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
    /// Only kept.
    Property<int> fromValue;

    void reset() { resetAll(title, fromValue); }

    /// Notifies nobody.
    void copySettingsTo(QvVariationModel& target) const
    {
        target.title.store(title.get());
        target.fromValue.store(fromValue.get());
    }
};

} // namespace Sampler
