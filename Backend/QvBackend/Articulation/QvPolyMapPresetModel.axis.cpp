#include "QvBackend/Articulation/QvPolyMapPresetModel.h"

#include "QvBackend/ModelTree/QvPolyMapAxis.h"

namespace Sampler
{

namespace
{

constexpr int lsbBits = 7;
constexpr int lsbMask = 0x7F;
constexpr double highestPerformanceValue = 16383.0;

} // namespace

void QvPolyMapPresetModel::updatePolyMap(bool redistribute)
{
    if (!initLock)
        QvPolyMapAxis(articulations, polyMapPerformanceMode.get(), polyMapTrackingType.get()).update(redistribute);
}

void QvPolyMapPresetModel::updatePolyMapZoneRangeValues(bool redistribute)
{
    QvPolyMapAxis(articulations, polyMapPerformanceMode.get(), polyMapTrackingType.get())
        .updateZoneRanges(redistribute);
}

void QvPolyMapPresetModel::setPolyMapPerformanceValueExt(std::uint16_t value)
{
    polyMapPerformanceValue.store(value);
    updatePolyMap(false);
}

void QvPolyMapPresetModel::setPolyMapPerformanceValueDouble(double position)
{
    polyMapPerformanceValue.set(static_cast<std::uint16_t>(static_cast<long long>(position * highestPerformanceValue)));
}

void QvPolyMapPresetModel::setPolyMapPerformanceValueMSB(std::uint8_t value)
{
    polyMapPerformanceValue.set(static_cast<std::uint16_t>(value << lsbBits));
}

std::uint8_t QvPolyMapPresetModel::getPolyMapPerformanceValueMSB() const
{
    return static_cast<std::uint8_t>(polyMapPerformanceValue.get() >> lsbBits);
}

std::uint8_t QvPolyMapPresetModel::getPolyMapPerformanceValueLSB() const
{
    return polyMapPerformanceValue.get() & lsbMask;
}

void QvPolyMapPresetModel::setPolyMapPerformanceModeExt(QvPolyMapPerformanceMode mode)
{
    polyMapPerformanceMode.store(mode);
    updatePolyMap(true);
}

void QvPolyMapPresetModel::setPolyMapPerformanceModeName(const std::string& name)
{
    polyMapPerformanceMode.set(fromPolyMapPerformanceModeName(name));
}

std::string QvPolyMapPresetModel::getPolyMapPerformanceModeName() const
{
    return toPolyMapPerformanceModeName(polyMapPerformanceMode.get());
}

void QvPolyMapPresetModel::setPolyMapTrackingTypeExt(QvPolyMapTrackingType type)
{
    if (polyMapTrackingType.store(type))
        updatePolyMap(true);
}

void QvPolyMapPresetModel::setPolyMapTrackingTypeName(const std::string& name)
{
    polyMapTrackingType.set(fromPolyMapTrackingTypeName(name));
}

std::string QvPolyMapPresetModel::getPolyMapTrackingTypeName() const
{
    return toPolyMapTrackingTypeName(polyMapTrackingType.get());
}

} // namespace Sampler
