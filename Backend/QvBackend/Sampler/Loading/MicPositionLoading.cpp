#include "QvBackend/Sampler/Loading/MicPositionLoading.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"
#include "QvBackend/Files/MicPosition/QvMicPositionJSONPath.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/Loading/ArticulationDefinition.h"
#include "QvBackend/Sampler/Loading/MicPositionDefinition.h"
#include "QvBackend/Sampler/Loading/PatchFileDefiner.h"
#include "QvBackend/Sampler/Loading/PresetDefinition.h"
#include "QvBackend/Sampler/Loading/SwitchInsertion.h"
#include "QvBackend/Sampler/QvInstrumentLoadingErrors.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvBackend/Sampler/Rendering/QvRendererModel.h"

namespace Sampler
{
namespace
{

using namespace QvMicPositionJSONPath;

std::string getPositionId(const QvMicPositionFile& file)
{
    return file.getValue<std::string>(ROOT_NODE__MIC_POSITION_ID_FIELD);
}

/// Loads the articulations and presets that one file defines. Creates those that the instrument doesn't have yet.
class ChildLoader
{
public:
    ChildLoader(const QvSamplerModel& owner, const std::shared_ptr<QvInstrumentModel>& target,
                const QvMicPositionFile& file, const MicPositionLoadOptions& request)
        : sampler(owner),
          instrument(target),
          load(request),
          files(*target, getPositionId(file), file),
          articulationNodes(file.getArrayItems(ROOT_NODE__ARTICULATIONS_ARRAY)),
          presetNodes(file.tryGetArrayItems(ROOT_NODE__POLYMAPPRESETS_ARRAY))
    {
    }

    void loadChildren() const
    {
        for (const auto& id : load.ids.empty() ? listDefinedIds(articulationNodes, presetNodes) : load.ids)
        {
            if (const auto* articulationNode = findArticulationDefinition(articulationNodes, id))
                loadArticulation(id, *articulationNode);
            else if (const auto* presetNode = findPresetDefinition(presetNodes, id))
                loadPreset(id, *presetNode);
            else
                continue;
            instrument->childrenSorted.notify();
        }
    }

private:
    void loadArticulation(const std::string& id, const JSONNode& node) const
    {
        const auto reused = findReusable(instrument->articulations, &QvArticulationModel::id, id);
        const auto articulation = reused ? reused : insertArticulation(*instrument, load.insertPosition);
        try
        {
            articulation->enabled.set(true);
            if (!reused)
                applyArticulationDefinition(node, id, *instrument, *articulation);
            files.define(*articulation, node);
        }
        catch (const std::exception& error)
        {
            throw QvArticulationInvalidJSONError(error.what(), instrument, articulation);
        }
    }

    void loadPreset(const std::string& id, const JSONNode& node) const
    {
        const auto reused = findReusable(instrument->polyMapPresets, &QvPolyMapPresetModel::polyMapID, id);
        const auto preset = reused ? reused : insertPolyMapPreset(*instrument, load.insertPosition);
        try
        {
            preset->enabled.set(true);
            applyPreset(node, *preset, !reused);
            files.defineMembers(*preset, node);
        }
        catch (const std::exception& error)
        {
            throw QvArticulationInvalidJSONError(error.what(), instrument, preset);
        }
    }

    void applyPreset(const JSONNode& node, QvPolyMapPresetModel& preset, bool isNew) const
    {
        applyPresetSettings(node, *instrument, getVariationController(node), preset);
        if (isNew)
            addPresetMembers(node, *instrument, preset);
        spreadAndActivateMembers(node, preset);
    }

    int getVariationController(const JSONNode& presetNode) const
    {
        const int mapped = sampler.getRenderer().getVariationController();
        return sampler.getLibraryModel().useDefaultVariationCC.get()
                   ? presetNode.getValue(POLYMAPPRESET_NODE__VARIATIONCC_FIELD, mapped)
                   : mapped;
    }

    template <typename Child, typename Id>
    std::shared_ptr<Child> findReusable(const ElementList<Child>& children, Id Child::*idProperty,
                                        const std::string& id) const
    {
        return children.find(
            [&](const Child& child)
            { return (child.*idProperty).equals(id) && !load.preexisting.contains(child.shared_from_this()); });
    }

    const QvSamplerModel& sampler;
    const std::shared_ptr<QvInstrumentModel>& instrument;
    const MicPositionLoadOptions& load;
    const PatchFileDefiner files;
    const std::vector<JSONNode> articulationNodes, presetNodes;
};

void checkVersion(const QvMicPositionFile& file, const std::shared_ptr<QvInstrumentModel>& instrument)
try
{
    const auto requiredVersion = file.getValue<std::string>(ROOT_NODE__REQUIRED_SAMPLER_VERSION_FIELD);
    if (!StringUtils::versionIsSameOrLater(QvSamplerModel::getSamplerVersion(), requiredVersion))
        throw QvInstrumentInvalidJSONError("Instrument requires higher Sampler version", instrument);
}
catch (const std::logic_error&)
{
    // The required version can't be parsed, for example "1..2".
    throw std::runtime_error(StringUtils::concat("Field '", ROOT_NODE__REQUIRED_SAMPLER_VERSION_FIELD,
                                                 "' is required to be a version number, such as 1.0.0."));
}

/// Adds the position to the instrument. If the instrument already has it, updates its title and its `adaptiveLegato`
/// settings. Returns true if the position is new and its file enables it.
bool loadPosition(QvSamplerModel& sampler, QvInstrumentModel& instrument, const QvMicPositionFile& file,
                  std::size_t positionIndex)
{
    const auto known = instrument.tryGetMicPositionWithId(getPositionId(file));
    if (instrument.micPositions.empty())
        QvSamplerModel::makeInstrumentAvailable(instrument);
    const auto position = known ? known : instrument.addMicPositionAt(positionIndex);
    applyMicPositionIdentity(file, *position);
    if (!known)
    {
        applyMicPositionMixerSettings(file, *position);
        instrument.onMicPositionSoloChanged(position.get());
        sampler.onMicPositionCreated(position);
    }
    applyAdaptiveLegato(file, *position);
    return !known && position->enabled.get();
}

} // namespace

bool loadMicPositionIntoInstrument(QvSamplerModel& sampler, const std::shared_ptr<QvInstrumentModel>& instrument,
                                   const QvMicPositionFile& file, std::size_t positionIndex,
                                   const MicPositionLoadOptions& load)
{
    checkVersion(file, instrument);
    const bool isEnabledByFile = loadPosition(sampler, *instrument, file, positionIndex);
    applyMicEffects(file, KnownBuses::overwrite, *instrument);
    ChildLoader(sampler, instrument, file, load).loadChildren();
    // Also set the SFZ files of the articulations and presets that existed before, because they may have none for this
    // position yet.
    if (!load.preexisting.empty())
        PatchFileDefiner(*instrument, getPositionId(file), file).defineAll();
    return isEnabledByFile;
}

void appendMicPosition(QvSamplerModel& sampler, const std::shared_ptr<QvInstrumentModel>& instrument,
                       const QvMicPositionFile& file)
{
    checkVersion(file, instrument);
    // First set the SFZ files that the articulations play at this position. If the mic-position file lacks the name of
    // an SFZ file, this throws an exception before the position is added.
    PatchFileDefiner(*instrument, getPositionId(file), file).defineAll();

    loadPosition(sampler, *instrument, file, instrument->micPositions.size());
    applyMicEffects(file, KnownBuses::keep, *instrument);
}

} // namespace Sampler
