#include "QvBackend/Instrument/QvInstrumentModel.h"

#include "Backend/Exceptions/FirstFailure.h"
#include "Backend/Strings/StringUtils.h"
#include "ExtendedEngine.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Instrument/ChordHooks.h"
#include "QvBackend/Instrument/Midi/MidiState.h"
#include "QvBackend/Patch/QvPatchContainer.h"
#include "QvBackend/Scripting/ScriptRunner.h"

namespace Sampler
{

namespace
{

// The quality with which the time stretcher adapts samples to the tempo, from 0 to 1.
constexpr float articulationStretchQuality = 0.5f;
constexpr float presetMemberStretchQuality = 1.0f;

template <typename Action>
void forEachArticulationAndMember(const QvInstrumentModel& instrument, Action action)
{
    for (const auto& articulation : instrument.articulations.snapshot())
        action(*articulation);
    instrument.forEachPresetMember(action);
}

} // namespace

QvInstrumentModel::QvInstrumentModel(juce::UndoManager& instanceUndoManager, ExtendedEngine& instanceEngine,
                                     RendererModel& instanceRenderer, QvModelBubblingNode* parentNode,
                                     QvPatchContainer& patchContainer,
                                     const QvKeyswitchOptionsModel& instanceKeyswitchOptions,
                                     ScriptLock& instanceScriptLock)
    : Undoable(instanceUndoManager),
      QvModelBubblingNode(parentNode),
      PatchSettings(patchSet),
      instanceId(StringUtils::generateUUID()),
      patchSet(patchContainer, instanceId),
      articulations(&patchContainer.getMidiMutex()),
      polyMapPresets(&patchContainer.getMidiMutex()),
      sharedSortList(&patchContainer.getMidiMutex()),
      micPositions(&patchContainer.getMidiMutex()),
      micFXPositions(&patchContainer.getMidiMutex()),
      engine(instanceEngine),
      renderer(instanceRenderer),
      container(patchContainer),
      keyswitchOptions(instanceKeyswitchOptions),
      midi(std::make_unique<MidiState>(*this)),
      chordHooks(std::make_unique<ChordHooks>(*this)),
      scriptRunner(std::make_unique<ScriptRunner>(instanceScriptLock, title))
{
}

QvInstrumentModel::~QvInstrumentModel() = default;

void QvInstrumentModel::arm()
{
    // The second argument is the time to wait for programs that are changing the files. It is 0, because the code that
    // loads instruments has already waited for them.
    use = std::make_shared<InstrumentReadLock>(std::vector{id.get()}, std::chrono::seconds(0));
    const RedeployBatch batch;
    for (const auto& articulation : articulations.snapshot())
        assignPatchCluster(*articulation, articulationStretchQuality);
    forEachPresetMember([this](auto& member) { assignPatchCluster(member, presetMemberStretchQuality); });

    for (const auto& micPosition : micPositions.snapshot())
        forEachArticulationAndMember(*this, [&](auto& articulation) { ensurePatchExists(articulation, *micPosition); });
    push();
}

void QvInstrumentModel::assignPatchCluster(QvArticulationModel& articulation, float quality)
{
    if (articulation.tempoSync.get() && articulation.patchClusterIndex.equals(0))
        articulation.patchClusterIndex.set(
            static_cast<int>(engine.sfzPlayerGeneratorAddPatchCluster(Engine::sfzPlayerName, quality)));
}

void QvInstrumentModel::ensurePatchExists(const QvArticulationModel& articulation,
                                          const QvMicPositionModel& micPosition)
{
    for (const auto& patch : articulation.patchSet.snapshot())
        if (patch->hasKey(instanceId, articulation.instanceId, micPosition.instanceId))
            return;

    const auto patch = container.addPatch(instanceId, articulation.instanceId, micPosition.instanceId, patchFileMap,
                                          articulation.getZoneFeatureFileMap());
    onPatchCreated(patch.get());
}

void QvInstrumentModel::ensurePatchesAreAutoDeployed()
{
    // runForAll continues after an error. So if one file is damaged, the other articulations and microphone positions
    // still play.
    runForAll(patchSet.snapshot(),
              [](const auto& patch)
              {
                  patch->setAutoDeploy(true);
                  patch->deploy();
              });
}

void QvInstrumentModel::ensurePatchesAreUndeployed()
{
    const auto patches = patchSet.snapshot();
    for (const auto& patch : patches)
        patch->setAutoDeploy(false);
    for (const auto& patch : patches)
        patch->undeploy();
}

void QvInstrumentModel::disarm()
{
    forEachArticulationAndMember(*this, [](auto& articulation) { articulation.removePreloadStageListeners(); });
    patchSet.removePatchesFromContainer();
    use.reset();
}

void QvInstrumentModel::engage()
{
    arm();
    ensurePatchesAreAutoDeployed();
}

void QvInstrumentModel::disengage()
{
    ensurePatchesAreUndeployed();
    disarm();
}

void QvInstrumentModel::push()
{
    const RedeployBatch batch;
    PatchSettings::push();
    readControllersFromEngine();

    for (const auto& micPosition : micPositions.snapshot())
        micPosition->push();
    forEachArticulationAndMember(*this, [](auto& articulation) { articulation.push(); });
}

void QvInstrumentModel::reset()
{
    disengage();
    resetMicPositions();
    resetPolyMapPresets();
    resetArticulations();
    PatchSettings::reset();
    lastNoteOnVelocity.reset();

    // Create a new map instead of clearing the old one, because a copy of this instrument may still use it.
    patchFileMap = std::make_shared<QvDefinitionFileMap>();
}

bool QvInstrumentModel::containsPatchWithIndex(int patchIndex) const
{
    if (patchIndex >= 0)
        return container.isPatchOfInstrument(static_cast<std::uint32_t>(patchIndex), instanceId);
    return std::ranges::any_of(patchSet.snapshot(),
                               [&](const auto& patch) { return patch->getPatchIndex() == patchIndex; });
}

double QvInstrumentModel::getAmplitudeEnvelope() const
{
    double sum = 0.0;
    for (const auto& patch : patchSet.snapshot())
        sum += patch->getAmplitudeEnvelope();
    return sum;
}

void QvInstrumentModel::definePatchFilePath(const std::string& micPositionId, const std::string& articulationId,
                                            const std::string& path)
{
    patchFileMap->setPatchDefinition(micPositionId, articulationId, path);
}

QvMidiChordDetection& QvInstrumentModel::getChordDetection() const
{
    return chordHooks->detection;
}

} // namespace Sampler
