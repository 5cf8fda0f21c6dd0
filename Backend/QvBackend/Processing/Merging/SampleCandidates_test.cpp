/*
 * Tests collectSampleCandidates() with a table of short SFZ texts. For each case, expand() writes
 * the text out in full, and collect() loads it from a temporary file and turns the candidates or
 * the error message into one string, which must equal the expected one. The cases cover the
 * numbering of layers, shared samples, samples without a layer, variations and their releases, and
 * ranges or counts that don't fit.
 */
#include "QvBackend/Processing/Merging/SampleCandidates.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/SFZ/QvSFZFile.h"
#include "support/Files.h"

#include <gmock/gmock.h>

namespace Sampler::MicMerging
{
namespace
{

struct Case
{
    const char* rule;
    // The counts that the key declares. In the error cases they may differ from what the text
    // contains.
    std::size_t layers, variations;
    /// An abbreviated SFZ file. "[a" begins a region with the sample "a". "V1-63" sets the velocity range, and "C0-63"
    /// sets the range of controller 4.
    std::string text;
    /// The expected samples with their layers, such as "a:1 b:0", or the beginning of the expected error message.
    std::string expected;
    bool isNested = false;
};

// Words without an abbreviation, such as "<group>" or "trigger=release", are copied. Ranges
// between "<group>" and the first region belong to the group, so its regions inherit them.
std::string expand(const std::string& shortText)
{
    std::string text;
    for (const auto& word : StringUtils::split(shortText, " "))
    {
        const auto bounds = StringUtils::split(word.substr(1), "-");
        // The file name contains spaces and another opcode follows it, so the cases also check
        // where the value of "sample" ends.
        if (word[0] == '[')
            text += "\n<region> sample=..\\x.qvarc\\" + word.substr(1) + " - CLOSE.qvsound pan=0";
        else if (word[0] == 'V')
            text += " lovel=" + bounds.at(0) + " hivel=" + bounds.at(1);
        else if (word[0] == 'C')
            text += " on_locc4=" + bounds.at(0) + " on_hicc4=" + bounds.at(1);
        else
            text += " " + word;
    }
    return text;
}

std::string collect(const Case& each)
{
    const test::TempDir folder;
    test::writeFile(folder / "a.qv", expand(each.text));
    QvSFZFile file;
    file.loadAndDecryptIfNeeded(folder / "a.qv", {});
    const ArticulationData key{{.dynamicLayers = std::vector<DynamicLayer>(each.layers), .isNested = each.isNested},
                               std::vector<Variation>(each.variations)};
    try
    {
        std::vector<std::string> found;
        // This path differs from the temporary one, so the expected sample paths and error
        // messages are the same in every run.
        for (const auto& [path, prefix, layer] : collectSampleCandidates(file, "/r/x.qvmeta/a.qv", key))
        {
            EXPECT_EQ(path, "/r/x.qvarc/" + prefix + " - CLOSE.qvsound");
            found.push_back(prefix + ":" + (layer == noDynamicLayer ? "none" : std::to_string(layer)));
        }
        return StringUtils::join(found, " ");
    }
    catch (const std::runtime_error& error)
    {
        // This applies to every error, so the table doesn't have to repeat the path.
        EXPECT_THAT(error.what(), testing::EndsWith("\n/r/x.qvmeta/a.qv")) << each.rule;
        // Cut the message to the expected length, so that a case can give just its beginning. The
        // list of samples above is not cut and must match completely.
        return std::string(error.what()).substr(0, each.expected.size());
    }
}

TEST(SampleCandidates, EachSampleIsFoundInItsLayer)
{
    // In the first case, "a" inherits the swapped range 127 to 64 from its group. Sorted, the
    // layers are 1 to 63 and 64 to 127, so "a" gets layer 1 and "b" layer 0. In the case with
    // touching variations, each variation numbers its own layers from 0, and "e" has none because
    // it has no controller range.
    const Case cases[] = {
        {"layers count from the softest", 2, 0, "<group> V127-64 [a [b V1-63", "a:1 b:0"},
        {"a shared sample lies in its lowest layer", 2, 0, "[a [a V64-127 [a V1-63", "a:0"},
        {"what plays in no layer is mixed too", 1, 0, "[a V1-127 [b [c V1-127 trigger=odd", "a:0 b:none c:none"},
        {"a nested patch needn't declare layers", 0, 0, "[a V1-64 [b V64-127", "a:none b:none", true},
        {"variations may touch, and differ in their layers", 2, 2,
         "<group> C0-63 [a V1-9 [b V10-127 <group> C63-127 [c V1-99 [d V100-127 <group> [e V1-127",
         "a:0 b:1 c:0 d:1 e:none"},
        {"variations may share their releases", 1, 2,
         "<group> V1-127 [a C0-63 [b C64-127 trigger=release_key [r C0-127 trigger=release", "a:0 b:0 r:0"},
        {"without variations the controller is ignored", 1, 0, "<group> V1-127 [a C0-99 [b C50-127", "a:0 b:0"},

        {"layers may not touch", 2, 0, "[a V1-64 [b V64-127", "Overlapping interval detected"},
        {"too few layers", 2, 0, "[a V1-127",
         "Could not determine correct number of dynamic layers for articulation/feature!\nDeclared: 2, found: 1\n"},
        {"undeclared layers", 0, 0, "[a V1-127", "Could not determine correct number of dynamic layers for"},
        {"overlapping variations", 1, 2, "<group> V1-127 [a C0-64 [b C63-127", "Overlapping cc4"},
        {"too few variations", 1, 2, "[a V1-127 C0-127", "Could not determine correct number of variations!"},
        {"a variation lacks a layer", 2, 1, "[a V1-127 C0-127",
         "Could not determine correct number of dynamic layers in"},
        {"releases for some variations", 1, 1,
         "<group> V1-127 [a C0-127 <group> V1-127 trigger=release [r C0-9 [s C10-127", "Release sample can only"},
        {"a narrow release", 1, 1, "<group> V1-127 [a C0-127 [r C0-9 trigger=release", "Shared release sample group"},
        {"a layer's region without a sample", 1, 0, "<region> V1-127", "Invalid sample file format"},
        {"no number", 1, 0, "[a Vsoft-127", "'soft' in a source SFZ file is not a number!"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(collect(each), each.expected) << each.rule;
}

} // namespace
} // namespace Sampler::MicMerging
