/*
 * Assigns the samples of an SFZ file to dynamic layers, and checks the velocity and controller 4
 * ranges of the regions against the counts that the key declares. collect() picks the checks: a
 * nested patch without declared layers skips them, a key with variations is checked range by
 * range, and other keys ignore controller 4. The passes append to one list of candidates, which
 * may contain a sample several times. finish() has to come last, because it adds the samples
 * without a layer, removes the duplicates and moves the list out.
 */
#include "QvBackend/Processing/Merging/SampleCandidates.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Processing/Merging/MergePaths.h"
#include "QvBackend/SFZ/QvSFZFile.h"

#include <algorithm>
#include <optional>

namespace Sampler::MicMerging
{
namespace
{

// A range that includes both ends. The order of the members matters: the default comparison looks
// at the low value first, and the position in a sorted list becomes the number of the layer.
struct Interval
{
    std::uint8_t low, high;

    auto operator<=>(const Interval&) const = default;
};

using Intervals = std::vector<Interval>;

enum TriggerTypeFlag : unsigned
{
    TRIGGER_ATTACK = 1,
    TRIGGER_RELEASE = 2,
    TRIGGER_FIRST = 4,
    TRIGGER_LEGATO = 8,
    TRIGGER_RELEASE_KEY = 16
};

// Releases are kept apart, because variations may share a release whose controller range covers
// all of them. In a common list, this range would count as an overlap.
constexpr unsigned allButRelease = TRIGGER_ATTACK | TRIGGER_FIRST | TRIGGER_LEGATO | TRIGGER_RELEASE_KEY;
constexpr unsigned allTriggers = allButRelease | TRIGGER_RELEASE;

// A region without a trigger counts as an attack. An unknown trigger matches no set, not even
// `allTriggers`, so collectLayers() skips its region and only finish() adds the sample.
bool triggerTypeMatches(const std::string& trigger, unsigned set)
{
    constexpr std::pair<std::string_view, TriggerTypeFlag> kinds[] = {
        {"", TRIGGER_ATTACK},     {"attack", TRIGGER_ATTACK}, {"release", TRIGGER_RELEASE},
        {"first", TRIGGER_FIRST}, {"legato", TRIGGER_LEGATO}, {"release_key", TRIGGER_RELEASE_KEY}};
    return std::ranges::any_of(kinds, [&](const auto& kind) { return kind.first == trigger && (set & kind.second); });
}

std::uint8_t parseBound(const std::string& text)
{
    try
    {
        return static_cast<std::uint8_t>(std::stoul(text));
    }
    catch (const std::logic_error&)
    {
        // std::stoul() throws different kinds of std::logic_error for text without a number and
        // for numbers that are too large. Both become a std::runtime_error, the only type to which
        // collectSampleCandidates() adds the path.
        throw std::runtime_error("'" + text + "' in a source SFZ file is not a number!");
    }
}

/// A region of an SFZ file. If an opcode is missing in the region, the value of its group applies.
struct Region
{
    // Both references point into the QvSFZFile, so it must outlive the region.
    const QvSFZFile::Group& group;
    const QvSFZKeyValMap& opcodes;

    std::optional<Interval> getVelocities() const { return getInterval("lovel", "hivel"); }
    std::optional<Interval> getVariation() const { return getInterval("on_locc4", "on_hicc4"); }
    // Without a variation, every region matches. Otherwise the ranges must be equal, not just
    // overlap, so a region without a controller range is in no variation.
    bool isIn(const std::optional<Interval>& variation) const { return !variation || getVariation() == variation; }
    bool hasTrigger(unsigned set) const { return triggerTypeMatches(group.valueFor(opcodes, "trigger"), set); }

    std::optional<Interval> getInterval(const char* lowKey, const char* highKey) const
    {
        const auto low = group.valueFor(opcodes, lowKey), high = group.valueFor(opcodes, highKey);
        // Half a range counts as none. A region with "lovel" but no "hivel", even in its group,
        // has no layer.
        if (low.empty() || high.empty())
            return std::nullopt;
        const auto first = parseBound(low), second = parseBound(high);
        // The bounds may be swapped in the file: "lovel=127 hivel=64" becomes 64 to 127.
        return Interval{std::min(first, second), std::max(first, second)};
    }
};

/// Adds an interval to a sorted list, unless the list already contains it. If it overlaps with another interval,
/// returns false and doesn't add it. `reaches` decides whether two intervals may share a border value: they may with
/// std::less, but not with std::less_equal.
template <typename Reaches>
bool insert(Intervals& intervals, Interval added, Reaches reaches)
{
    const auto place = std::ranges::lower_bound(intervals, added);
    if (place != intervals.end() && *place == added)
        return true;
    // Two ranges overlap if each begins before the other ends. For 0 to 64 and 64 to 127,
    // std::less finds no overlap because 64 < 64 is false, but std::less_equal finds one.
    if (std::ranges::any_of(intervals,
                            [&](Interval old) { return reaches(added.low, old.high) && reaches(old.low, added.high); }))
        return false;
    intervals.insert(place, added);
    return true;
}

void requireCount(std::size_t declared, std::size_t found, const char* error)
{
    if (found != declared)
        throw std::runtime_error(StringUtils::concat(error, "\nDeclared: ", declared, ", found: ", found));
}

class CandidateCollector
{
public:
    CandidateCollector(const QvSFZFile& file, const std::filesystem::path& filePath) : folder(filePath.parent_path())
    {
        for (const auto& group : file.getGroups())
            for (const auto& opcodes : group.regions)
                regions.push_back({group, opcodes});
    }

    void collectLayers(std::size_t layerCount)
    {
        // The empty variation makes isIn() accept all regions, whatever their controller range is.
        collectLayers(layerCount, std::nullopt, allTriggers,
                      "Could not determine correct number of dynamic layers for articulation/feature!");
    }

    void collectVariations(std::size_t variationCount, std::size_t layerCount)
    {
        const auto variations = findVariationCCIntervals(allButRelease);
        requireCount(variationCount, variations.size(), "Could not determine correct number of variations!");

        const auto releases = findVariationCCIntervals(TRIGGER_RELEASE);
        // Releases must have the same ranges as the variations, or a single range from 0 to 127,
        // or no range at all. In the last case they get no layer. With variations at 0 to 63 and
        // 64 to 127, a release at 0 to 63 alone is rejected.
        if (releases != variations && releases.size() > 1)
            throw std::runtime_error("Release sample can only be shared across *all* variations!");
        if (releases != variations && releases.size() == 1 && releases.front() != Interval{0, 127})
            throw std::runtime_error("Shared release sample group has to span full CC range!");

        constexpr auto error = "Could not determine correct number of dynamic layers in variation!";
        for (const auto variation : variations)
            collectLayers(layerCount, variation, allButRelease, error);
        for (const auto release : releases)
            collectLayers(layerCount, release, TRIGGER_RELEASE, error);
    }

    /// Returns the samples of all regions. Samples outside the dynamic layers are included, because the new microphone
    /// position needs them too.
    std::vector<SampleCandidate> finish()
    {
        // This adds the samples that already have a layer once more. The steps below remove these
        // duplicates.
        for (const auto& region : regions)
            if (region.opcodes.find("sample"))
                add(region, noDynamicLayer);

        // The lowest layer of each prefix has to come first, because unique() keeps the first of
        // equal neighbours. This relies on `noDynamicLayer` being greater than any real layer: of
        // the layers 1, 0 and none for one sample, 0 remains.
        std::ranges::stable_sort(candidates, {},
                                 [](const auto& each) { return std::tie(each.prefix, each.dynamicLayer); });
        candidates.erase(std::ranges::unique(candidates, {}, &SampleCandidate::prefix).begin(), candidates.end());
        return std::move(candidates);
    }

private:
    /// Returns the range of controller 4 for each variation. Neighbouring ranges may share one value, as in 0 to 64 and
    /// 64 to 127.
    Intervals findVariationCCIntervals(unsigned triggers) const
    {
        Intervals intervals;
        for (const auto& region : regions)
            if (const auto variation = region.hasTrigger(triggers) ? region.getVariation() : std::nullopt)
                if (!insert(intervals, *variation, std::less()))
                    throw std::runtime_error("Overlapping cc4 variation mapping!");
        return intervals;
    }

    // The trigger is ignored here. A release region in the same variation as an attack region
    // therefore adds its velocity range to the same list, and a range of its own raises the count
    // that collectLayers() checks.
    Intervals findDynamicLayers(const std::optional<Interval>& variation) const
    {
        Intervals intervals;
        for (const auto& region : regions)
            if (const auto layer = region.isIn(variation) ? region.getVelocities() : std::nullopt)
                if (!insert(intervals, *layer, std::less_equal()))
                    throw std::runtime_error("Overlapping interval detected");
        return intervals;
    }

    void collectLayers(std::size_t layerCount, const std::optional<Interval>& variation, unsigned triggers,
                       const char* countError)
    {
        const auto layers = findDynamicLayers(variation);
        requireCount(layerCount, layers.size(), countError);

        // Each region that passes isIn() has put its velocity range into `layers`, so
        // lower_bound() finds exactly this range. With the layers 1 to 63 and 64 to 127, a region
        // with 64 to 127 gets layer 1.
        for (const auto& region : regions)
            if (region.isIn(variation) && region.hasTrigger(triggers))
                if (const auto layer = region.getVelocities())
                    add(region, static_cast<std::uint64_t>(std::ranges::lower_bound(layers, *layer) - layers.begin()));
    }

    void add(const Region& region, std::uint64_t layer)
    {
        // The sample path is relative to the folder of the SFZ file.
        const auto path = resolveContentPath(folder, region.opcodes.at("sample"));
        candidates.push_back({path, findSampleFilePrefix(path), layer});
    }

    const std::filesystem::path folder;
    std::vector<Region> regions;
    std::vector<SampleCandidate> candidates;
};

std::vector<SampleCandidate> collect(const QvSFZFile& file, const std::string& filePath,
                                     const ArticulationInfoVariant& key)
{
    CandidateCollector collector(file, filePath);
    const auto layerCount = getDynamicLayerCount(key);
    // The samples of such a patch are still returned, but all without a layer, and overlapping
    // ranges are no error.
    if (layerCount == 0 && getDeclaration(key).isNested)
        return collector.finish();

    if (hasVariations(key))
        collector.collectVariations(getVariationCount(key), layerCount);
    else
        collector.collectLayers(layerCount);
    return collector.finish();
}

} // namespace

std::vector<SampleCandidate> collectSampleCandidates(const QvSFZFile& file, const std::string& filePath,
                                                     const ArticulationInfoVariant& key)
{
    try
    {
        return collect(file, filePath, key);
    }
    catch (const std::runtime_error& error)
    {
        // The parentheses are needed: what() returns a plain pointer, and adding a char to it
        // would move the pointer instead of appending text.
        throw std::runtime_error(error.what() + ('\n' + filePath));
    }
}

} // namespace Sampler::MicMerging
