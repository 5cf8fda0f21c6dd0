// The names that documents and scripts use for an instrument's way of switching.

#pragma once

#include "QvBackend/Patch/QvArticulationSwitching.h"

#include <string>
#include <string_view>

namespace Sampler
{

/// Case matters; KEYSWITCH for an unknown name.
QvArticulationSwitchType fromArticulationSwitchTypeName(std::string_view name);
std::string toArticulationSwitchTypeName(QvArticulationSwitchType type);

/// Case doesn't matter; MONO for an unknown name.
QvArticulationSwitchMode fromArticulationSwitchModeName(std::string_view name);
std::string toArticulationSwitchModeName(QvArticulationSwitchMode mode);

} // namespace Sampler
