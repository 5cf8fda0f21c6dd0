// Describes an instrument, and generates the text of its ".qvmf" files from the description. docs/content.md explains
// the keys in these files.

#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

namespace content
{

/// Values for a JSON node. Each key is a path that begins at this node, for example
/// {"envelopeOptions.adhsrFilterRelease", "50"}. If the rest of the description has another value for the same path,
/// that value is replaced.
using Values = std::map<std::string, std::string>;

/// Additional items for the arrays of a JSON node. Each key is the path from this node to an array.
using Lists = std::map<std::string, std::vector<Values>>;

struct Articulation
{
    std::string id{}, title{};
    /// The titles of the dynamic layers, from soft to loud.
    std::vector<std::string> dynamicLayers{};
    int roundRobins = 0;
    /// If this is true, the articulation also has a legato variant. This variant has one kind of transition for all
    /// speeds and velocities.
    bool hasLegatoVariant = false;
    Values values{};
    Lists lists{};
};

struct PolyMapPreset
{
    std::string id{}, title{};
    /// The number of articulations and legato variants that come before the preset.
    int insertAfterArticIdx = 0;
    std::vector<Articulation> members{};
    Values values{};
};

struct MicPosition
{
    std::string id{}, title{};
    int sortIndex = 0;
    /// The ids of the articulations and presets that weren't recorded at this position.
    std::set<std::string> lacks{};
    /// Additional values for the ".qvmf" file of this position. The path of each value begins at the root of the JSON
    /// document.
    Values values{};
};

struct Instrument
{
    std::string id{}, title{};
    int keyRangeLow = 0, keyRangeHigh = 127;
    int color = 0;
    std::string seriesId{}, seriesTitle{}, collectionId{}, collectionTitle{};
    /// If this is empty, the instrument uses the built-in script.
    std::string performanceScript{};
    std::vector<Articulation> articulations{};
    std::vector<PolyMapPreset> presets{};
    std::vector<MicPosition> micPositions{};
    /// Additional values for the ".qvmf" files of all positions. The path of each value begins at the root of the JSON
    /// document.
    Values values{};
};

// These functions return the paths of an articulation's SFZ texts, relative to the ".qvmf" file.
std::string getPatchPath(const Articulation& articulation);
std::string getTransitionsPath(const Articulation& articulation);

/// Adds the title of the microphone position to a file name, so that "sus.qv" becomes "sus - CLOSE.qv", for example.
/// SFZ texts and samples in archives need such names (see `Packaging::packed`).
std::string nameAfterPosition(const std::string& path, const MicPosition& position);

std::string makeMicPositionText(const Instrument& instrument, const MicPosition& position);

/// Does the same as makeMicPositionText(), but for a packed position. `samplesKey` is the encryption key of the
/// ".qvarc" archive.
std::string makePackedMicPositionText(const Instrument& instrument, const MicPosition& position,
                                      const std::string& samplesKey);

} // namespace content
