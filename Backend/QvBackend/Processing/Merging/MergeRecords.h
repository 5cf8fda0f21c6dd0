// The data that the stages of a merge pass on to each other. A merge mixes several microphone positions of an
// instrument into one new position.

#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace Sampler::MicMerging
{

/// Receives the progress of a stage, from 0 to 1. Returns true to stop the stage. May be empty.
using ProgressCallback = std::function<bool(double)>;
/// Called between two files by stages that don't report their progress. Throws an exception to stop the stage. May be
/// empty.
using Checkpoint = std::function<void()>;

/// The volume of a new microphone position, as a number and as it is written in the position's document.
inline constexpr float newPositionVolume = 1.0f;
inline constexpr auto newPositionVolumeText = "1.0";

struct MixInformation
{
    /// A linear factor.
    float volume = 1.0f;
    /// From -100 (left only) to 100 (right only).
    float balance = 0.0f;
};

struct MixSourceDescription
{
    /// The path of the position's document. It includes the path of the ".qvmeta" archive that contains the document.
    std::string micPositionFilePath;
    MixInformation mixInformation;
};

struct MicrophonePosition
{
    std::string id, title;
};

struct DynamicLayer
{
    std::uint64_t index = 0;
    std::string title;
};

struct Variation
{
    std::string title, fromValue;
};

/// Describes an SFZ file of a microphone position. The information comes from the position's document (".qvmf").
struct PatchDeclaration
{
    std::string id, title;
    std::vector<DynamicLayer> dynamicLayers;
    /// True if the SFZ file belongs to a zone of a preset, or to a legato feature of a single articulation. In both
    /// cases, `id` also contains the id of this preset or articulation.
    bool isNested = false;
};

struct LegatoFeature : PatchDeclaration
{
};

struct ArticulationData : PatchDeclaration
{
    std::vector<Variation> variations;
};

struct SourceLegatoFeature : LegatoFeature
{
    std::string filePath;
};

struct SourceArticulationData : ArticulationData
{
    std::string filePath;
};

using ArticulationInfoVariant = std::variant<LegatoFeature, ArticulationData>;
using SourceArticulationInfoVariant = std::variant<SourceLegatoFeature, SourceArticulationData>;

const PatchDeclaration& getDeclaration(const ArticulationInfoVariant& info);
const std::string& getArticulationId(const ArticulationInfoVariant& info);
const std::string& getArticulationId(const SourceArticulationInfoVariant& info);
const std::string& getArticulationTitle(const ArticulationInfoVariant& info);
const std::string& getArticulationFilePath(const SourceArticulationInfoVariant& info);
ArticulationInfoVariant getArticulationInfo(const SourceArticulationInfoVariant& info);
const std::vector<DynamicLayer>& getDynamicLayers(const ArticulationInfoVariant& info);
std::size_t getDynamicLayerCount(const ArticulationInfoVariant& info);
std::size_t getVariationCount(const ArticulationInfoVariant& info);
bool hasVariations(const ArticulationInfoVariant& info);

/// Compares only the ids. So you can search a map for an id. An articulation and a legato feature with the same id
/// count as equal.
struct ArticulationInfoVariantByArticulationId
{
    using is_transparent = void;

    bool operator()(const auto& a, const auto& b) const { return idOf(a) < idOf(b); }

private:
    static const std::string& idOf(const std::string& id) { return id; }
    static const std::string& idOf(const ArticulationInfoVariant& info) { return getArticulationId(info); }
};

template <typename Item>
using ListsByArticulation =
    std::map<ArticulationInfoVariant, std::vector<Item>, ArticulationInfoVariantByArticulationId>;

struct SourceInformation
{
    MicrophonePosition position;
    MixInformation mixInformation;
    std::vector<SourceArticulationInfoVariant> articulations;
};

struct ArticulationMixSourceInfo
{
    std::string micPositionId, micPositionTitle;
    MixInformation mixInformation;
    /// The path of the SFZ file.
    std::string filePath;
};

/// Lists the SFZ files of each articulation, in the order of the microphone positions that are mixed.
using ArticulationSourceMap = ListsByArticulation<ArticulationMixSourceInfo>;

/// Marks samples that don't belong to a dynamic layer. They are mixed, but they don't affect the loudness of any layer.
inline constexpr std::uint64_t noDynamicLayer = std::numeric_limits<std::uint64_t>::max();

struct SampleCandidate
{
    std::string samplePath;
    /// The file name without the title of the microphone position.
    std::string prefix;
    std::uint64_t dynamicLayer = 0;
};

struct ArticulationMixSource : ArticulationMixSourceInfo
{
    /// Sorted by prefix. Each prefix occurs only once.
    std::vector<SampleCandidate> sampleCandidates;
};

using ArticulationMixSourceMap = ListsByArticulation<ArticulationMixSource>;

struct MixJobSource
{
    std::string samplePath;
    MixInformation mixInformation;
};

/// Describes a new sample, and the source samples from which it is mixed.
struct SampleMixJob
{
    std::string destinationName;
    std::uint64_t dynamicLayer = 0;
    std::vector<MixJobSource> sources;
};

using SampleMixMap = ListsByArticulation<SampleMixJob>;
/// Sorted by name. Each name occurs only once.
using SampleMixQueue = std::vector<SampleMixJob>;

struct MixedSample
{
    std::string destinationName;
    /// The number of values in all channels: two for each stereo frame.
    std::uint64_t sampleCount = 0;
    float meanSquare = 0.0f;
};

struct ArchiveKeys
{
    /// The public key for reading the new sample archive, as text for the position's ".qvmf" document.
    std::string samplesKey;
};

struct MixResult
{
    ArchiveKeys archiveKeys;
    /// Sorted by name.
    std::vector<MixedSample> mixedSamples;
};

/// The root mean square of each dynamic layer.
using LayerLoudnessMap = ListsByArticulation<float>;

} // namespace Sampler::MicMerging
