// An instrument in plain values, and the ".qvmf" text made of them. docs/content.md says what the keys mean.

#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

namespace content
{

/// Any further keys of a node, by their paths from it: {"envelopeOptions.adhsrFilterRelease", "50"}. They are written
/// last, and so replace what the description gives.
using Values = std::map<std::string, std::string>;

/// Any further items of a node's arrays, by the arrays' paths from it.
using Lists = std::map<std::string, std::vector<Values>>;

struct Articulation
{
    std::string id{}, title{};
    /// Their titles, from soft to loud.
    std::vector<std::string> dynamicLayers{};
    int roundRobins = 0;
    /// Adds the legato variant, with one kind of transition for all speeds and velocities.
    bool hasLegatoVariant = false;
    Values values{};
    Lists lists{};
};

struct PolyMapPreset
{
    std::string id{}, title{};
    /// How many articulations and legato variants stand before it.
    int insertAfterArticIdx = 0;
    std::vector<Articulation> members{};
    Values values{};
};

struct MicPosition
{
    std::string id{}, title{};
    int sortIndex = 0;
    /// The ids of the articulations and presets that weren't recorded here.
    std::set<std::string> lacks{};
    /// From the root of this position's file.
    Values values{};
};

struct Instrument
{
    std::string id{}, title{};
    int keyRangeLow = 0, keyRangeHigh = 127;
    int color = 0;
    /// Where the library lists it.
    std::string seriesId{}, seriesTitle{}, collectionId{}, collectionTitle{};
    /// Empty for the built-in script.
    std::string performanceScript{};
    std::vector<Articulation> articulations{};
    std::vector<PolyMapPreset> presets{};
    std::vector<MicPosition> micPositions{};
    /// From the root of every position's file.
    Values values{};
};

// Where the text expects an articulation's SFZ files, seen from the ".qvmf".
std::string getPatchPath(const Articulation& articulation);
std::string getTransitionsPath(const Articulation& articulation);

/// What a packed position calls a file: "Patches/sus.qv" becomes "Patches/sus - CLOSE.qv".
std::string nameAfterPosition(const std::string& path, const MicPosition& position);

std::string makeMicPositionText(const Instrument& instrument, const MicPosition& position);

/// Names its SFZ texts after the position. `samplesKey` opens the ".qvarc".
std::string makePackedMicPositionText(const Instrument& instrument, const MicPosition& position,
                                      const std::string& samplesKey);

} // namespace content
