#include "QvBackend/Instrument/QvSwitchNames.h"

#include "Backend/Strings/StringUtils.h"

#include <algorithm>
#include <array>

namespace Sampler
{

namespace
{

/// These names are in the same order as the values of QvArticulationSwitchType.
constexpr std::array<std::string_view, 4> typeNames{"KEYSWITCH", "PC_SWITCH", "CC_SWITCH", "MIDI_SWITCH"};
constexpr std::string_view polyName = "POLY";

} // namespace

QvArticulationSwitchType fromArticulationSwitchTypeName(std::string_view name)
{
    const auto found = std::ranges::find(typeNames, name);
    return found != typeNames.end() ? static_cast<QvArticulationSwitchType>(found - typeNames.begin())
                                    : QvArticulationSwitchType::KEYSWITCH;
}

std::string toArticulationSwitchTypeName(QvArticulationSwitchType type)
{
    const auto index = static_cast<std::size_t>(type);
    return std::string(index < typeNames.size() ? typeNames[index] : typeNames.front());
}

QvArticulationSwitchMode fromArticulationSwitchModeName(std::string_view name)
{
    const bool isPoly = name.size() == polyName.size() && StringUtils::startsWith(name, polyName, false);
    return isPoly ? QvArticulationSwitchMode::POLY : QvArticulationSwitchMode::MONO;
}

std::string toArticulationSwitchModeName(QvArticulationSwitchMode mode)
{
    return std::string(mode == QvArticulationSwitchMode::POLY ? polyName : "MONO");
}

} // namespace Sampler
