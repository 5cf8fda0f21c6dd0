// The part of ExtendedEngine that manages the con-sordino buses and the effect buses.

#include "ExtendedEngine.h"

#include "Stringer.h"
#include "WhileStopped.h"
#include "mixer/velmo_buffer_pool.h"
#include "velmo.h"
#include "velmo_sfz_player.h"

#include <cmath>
#include <numbers>

namespace Sampler
{
namespace
{

constexpr std::uint8_t effectSlot = 5;

double octavesOfBandwidth(double q)
{
    return 2.0 / std::numbers::ln2 * std::asinh(1.0 / (2.0 * q));
}

} // namespace

std::int32_t ExtendedEngine::addConSordinoBus()
{
    return addNumberedBus(conSordinoBuses);
}

void ExtendedEngine::removeConSordinoBus(std::int32_t number)
{
    removeNumberedBus(conSordinoBuses, number);
}

void ExtendedEngine::clearConSordinoBuses()
{
    const std::lock_guard bridge(*this);
    conSordinoBuses.numbers.clear();
    conSordinoBuses.fadingNumbers.clear();
}

std::string ExtendedEngine::getConSordinoBusName(std::int32_t number) const
{
    return getNumberedBusName(conSordinoBuses, number);
}

void ExtendedEngine::setConSordinoBusTargetBus(std::int32_t number, const std::string& destination)
{
    retargetNumberedBus(conSordinoBuses, number, destination);
}

void ExtendedEngine::setConSordinoBusFilterProperties(std::int32_t number, std::int32_t band, double frequency,
                                                      double q, double decibels)
{
    const std::lock_guard bridge(*this);
    const std::string bus = getConSordinoBusName(number);
    // Each band of the equaliser has three parameters: the frequency, the gain and the bandwidth.
    auto parameter = static_cast<std::uint8_t>(3 * band);
    for (const double value : {frequency, decibels, octavesOfBandwidth(q)})
        setEffectParameter(bus, effectSlot, parameter++, velmo_double_parameter(value), 0);
}

std::int32_t ExtendedEngine::addEffectBus()
{
    return addNumberedBus(effectBuses);
}

void ExtendedEngine::removeEffectBus(std::int32_t number)
{
    removeNumberedBus(effectBuses, number);
}

void ExtendedEngine::clearEffectBuses()
{
    const std::lock_guard bridge(*this);
    effectBuses.numbers.clear();
    effectBuses.fadingNumbers.clear();
}

std::string ExtendedEngine::getEffectBusName(std::int32_t number) const
{
    return getNumberedBusName(effectBuses, number);
}

void ExtendedEngine::setEffectBusTargetBus(std::int32_t number, const std::string& destination)
{
    retargetNumberedBus(effectBuses, number, destination);
}

std::string ExtendedEngine::getNumberedBusName(const NumberedBuses& kind, std::int32_t number) const
{
    const std::lock_guard bridge(*this);
    return kind.numbers.contains(number) ? stringer(kind.prefix, number) : "";
}

std::int32_t ExtendedEngine::addNumberedBus(NumberedBuses& kind)
{
    const std::lock_guard bridge(*this);
    std::int32_t number = 0;
    const auto add = [&]
    {
        removeFadedBuses(kind);
        while (kind.numbers.contains(number) || kind.fadingNumbers.contains(number))
            ++number;
        const std::string bus = stringer(kind.prefix, number);
        addBus(bus, true);
        try
        {
            if (kind.effect != nullptr)
                addEffect(bus, effectSlot, kind.effect);
            addSendToBus(bus, kind.sendSlot, 0.0, mainBusName, 0);
            // Allocate the buffers of the new bus now, instead of leaving this to the engine when it resumes. If there
            // isn't enough memory, the bus can still be removed here.
            call("Error starting the engine.", velmo_mixer_allocate_buffers);
        }
        catch (...)
        {
            removeBus(bus);
            throw;
        }
    };
    whilePaused(*this, add);
    kind.numbers.insert(number);
    return number;
}

void ExtendedEngine::removeNumberedBus(NumberedBuses& kind, std::int32_t number)
{
    const std::lock_guard bridge(*this);
    const std::string bus = getNumberedBusName(kind, number);
    const auto remove = [&]
    {
        removeFadedBuses(kind);
        if (isFadingOut(bus))
            kind.fadingNumbers.insert(number);
        else
            removeBus(bus);
        kind.numbers.erase(number);
    };
    whilePaused(*this, remove);
}

void ExtendedEngine::removeFadedBuses(NumberedBuses& kind)
{
    std::erase_if(kind.fadingNumbers,
                  [&](std::int32_t number)
                  {
                      const std::string bus = stringer(kind.prefix, number);
                      const bool hasFaded = !isFadingOut(bus);
                      if (hasFaded)
                          removeBus(bus);
                      return hasFaded;
                  });
}

bool ExtendedEngine::isFadingOut(const std::string& bus) const
{
    return invoke(velmo_mixer_sfz_player_generator_has_removed_notes, sfzPlayerName, bus);
}

void ExtendedEngine::retargetNumberedBus(const NumberedBuses& kind, std::int32_t number, const std::string& destination)
{
    const std::lock_guard bridge(*this);
    const std::string bus = getNumberedBusName(kind, number);
    // Check both names first. If one of them is wrong, the send must not change.
    for (const std::string& name : {bus, destination})
        get<std::uint32_t>("An error occured when adding a send.", velmo_get_bus_index, name);

    // The bus may have no send, because a send is removed together with the bus that it leads to.
    char previous[velmo_bus_name_capacity] = {};
    const bool hasSend =
        invoke(velmo_get_send_destination_bus_info, bus, kind.sendSlot, &previous[0], nullptr) == velmo_success;

    const auto retarget = [&]
    {
        if (hasSend)
            clearSlot(bus, kind.sendSlot, false);
        try
        {
            addSendToBus(bus, kind.sendSlot, 0.0, destination, 0);
        }
        catch (const EngineError&)
        {
            if (hasSend)
                addSendToBus(bus, kind.sendSlot, 0.0, previous, 0);
            throw;
        }
    };
    whilePaused(*this, retarget);
}

} // namespace Sampler
