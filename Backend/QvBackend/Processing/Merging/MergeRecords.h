// What the stages of a merge hand to each other. All of it is plain values.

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

/// Takes the fraction of a stage that is done, and answers true to stop it. May be empty.
using ProgressCallback = std::function<bool(double)>;
/// Called between the files of a stage that tells no progress. It ends the stage by throwing. May be empty.
using Checkpoint = std::function<void()>;

/// Where the fader of a new position stands, by its document.
inline constexpr float newPositionVolume = 1.0f;
inline constexpr auto newPositionVolumeText = "1.0";

struct MixInformation
{
    /// A linear factor.
    float volume = 1.0f;
    /// From -100, left only, to 100.
    float balance = 0.0f;
};

struct MixSourceDescription
{
    /// Runs through a ".qvmeta".
    std::string micPositionFilePath;
    MixInformation mixInformation;
};

// What the sources offer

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

/// What a ".qvmf" says about one SFZ file.
struct PatchDeclaration
{
    std::string id, title;
    std::vector<DynamicLayer> dynamicLayers;
    /// A preset's zone or an articulation's own legato feature. Its id is made of the ids that lead to it.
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

/// An articulation and a legato feature with one id are one key. A bare id finds it.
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
    /// Of the SFZ file.
    std::string filePath;
};

/// Each list is in the order of the sources.
using ArticulationSourceMap = ListsByArticulation<ArticulationMixSourceInfo>;

// Which samples belong together

/// The layer of a sample that plays in none. It is mixed, and counts for no loudness.
inline constexpr std::uint64_t noDynamicLayer = std::numeric_limits<std::uint64_t>::max();

struct SampleCandidate
{
    std::string samplePath;
    /// The file's name without its microphone.
    std::string prefix;
    std::uint64_t dynamicLayer = 0;
};

struct ArticulationMixSource : ArticulationMixSourceInfo
{
    /// Sorted by prefix, one for each.
    std::vector<SampleCandidate> sampleCandidates;
};

using ArticulationMixSourceMap = ListsByArticulation<ArticulationMixSource>;

struct MixJobSource
{
    std::string samplePath;
    MixInformation mixInformation;
};

/// One new sample.
struct SampleMixJob
{
    std::string destinationName;
    std::uint64_t dynamicLayer = 0;
    std::vector<MixJobSource> sources;
};

using SampleMixMap = ListsByArticulation<SampleMixJob>;
/// Sorted by name, one job for each.
using SampleMixQueue = std::vector<SampleMixJob>;

// What comes out

struct MixedSample
{
    std::string destinationName;
    /// Two for each frame.
    std::uint64_t sampleCount = 0;
    float meanSquare = 0.0f;
};

struct ArchiveKeys
{
    /// The text of the public key, as the ".qvmf" records it.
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
