// Copies instruments, articulations and presets.

#include "QvBackend/Instrument/QvInstrumentModel.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Articulation/ChildAccess.h"
#include "QvBackend/Scripting/ScriptRunner.h"

namespace Sampler
{

template <typename Child>
std::shared_ptr<Child> QvInstrumentModel::duplicate(const std::shared_ptr<Child>& source,
                                                    std::shared_ptr<Child> (QvInstrumentModel::*add)(),
                                                    const std::string& newId, const std::string& newTitle)
{
    const auto place = sharedSortList.indexOf(source.get());
    if (!place)
        return nullptr;
    const auto copy = (this->*add)();
    source->copySettingsTo(*copy, newId, newTitle);
    insertSwitch(copy, *place + 1);
    engage();
    return copy;
}

QvInstrumentModel::ArticulationPtr
QvInstrumentModel::duplicateArticulation(ArticulationPtr source, const std::string& newId, const std::string& newTitle)
{
    return duplicate(source, &QvInstrumentModel::addArticulation, newId, newTitle);
}

QvInstrumentModel::ArticulationPtr QvInstrumentModel::duplicateArticulation(const ArticulationPtr& source)
{
    return source ? duplicateArticulation(source, source->id.get(), source->title.get()) : nullptr;
}

QvInstrumentModel::PresetPtr QvInstrumentModel::duplicatePolyMapPreset(PresetPtr source, const std::string& newId,
                                                                       const std::string& newTitle)
{
    return duplicate(source, &QvInstrumentModel::addPolyMapPreset, newId, newTitle);
}

QvInstrumentModel::PresetPtr QvInstrumentModel::duplicatePolyMapPreset(const PresetPtr& source)
{
    return source ? duplicatePolyMapPreset(source, source->polyMapID.get(), source->title.get()) : nullptr;
}

QvInstrumentModel::ChildPtr QvInstrumentModel::addSuccessor(const QvSharedSort& source)
{
    if (source.kind == QvSharedSort::Kind::articulation)
    {
        const auto copy = addArticulation();
        static_cast<const QvArticulationModel&>(source).copySettingsTo(*copy, Copying::successor);
        return copy;
    }
    const auto copy = addPolyMapPreset();
    static_cast<const QvPolyMapPresetModel&>(source).copySettingsTo(*copy);
    return copy;
}

QvInstrumentModel::ChildPtr QvInstrumentModel::addPlayingSuccessor(const QvInstrumentModel& formerOwner,
                                                                   const QvSharedSort& source)
{
    formerOwner.copyFilemapTo(*this);
    const auto added = addSuccessor(source);
    try
    {
        arm();
        for (const auto& patch : getPatchSet(*added).snapshot())
            patch->deploy();
    }
    catch (...)
    {
        removeChild(added);
        throw;
    }
    // The new child has been loaded, so this function has succeeded. If patches of other children can't be loaded, only
    // report the error.
    runGuarded("Load Error", "Cannot load all articulations of \"" + title.get() + "\".",
               [this] { ensurePatchesAreAutoDeployed(); });
    return added;
}

void QvInstrumentModel::copySettingsTo(QvInstrumentModel& target) const
{
    copyOnlySettingsTo(target);
    copyArticulationsTo(target);
    copyMicPositionsTo(target);
}

void QvInstrumentModel::copyOnlySettingsTo(QvInstrumentModel& target, Copying copying) const
{
    PatchSettings::copySettingsTo(target, copying);
    target.origins.store(origins.get());
    target.patchFileMap = patchFileMap;
    target.scriptRunner->setScript(scriptRunner->getScript());
    target.selected.set(false);
}

void QvInstrumentModel::copyArticulationsTo(QvInstrumentModel& target) const
{
    for (const auto& articulation : articulations.snapshot())
        articulation->copySettingsTo(*target.addArticulation());
}

void QvInstrumentModel::copyMicPositionsTo(QvInstrumentModel& target, Copying copying) const
{
    for (const auto& micPosition : micPositions.snapshot())
        micPosition->copySettingsTo(*target.addMicPosition(), copying);
}

void QvInstrumentModel::copyFilemapTo(QvInstrumentModel& target) const
{
    for (const auto& [key, path] : patchFileMap->getEntries())
        target.definePatchFilePath(key.first, key.second, path);
}

void QvInstrumentModel::addOriginsTo(QvInstrumentModel& target) const
{
    auto all = target.origins.get();
    for (const auto& origin : origins.get())
        if (std::ranges::find(all, origin) == all.end())
            all.push_back(origin);
    target.origins.store(all);
}

} // namespace Sampler
