// Helps to test SFZ texts without playing them. Contains a mixer with one SFZ player, which reads its files from
// strings.
#pragma once

#include "velmo_sfz_player.h"

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace test
{

class SfzTexts
{
public:
    static constexpr const char* generator = "x";
    static constexpr const char* patchPath = "/library/patches/patch.sfz";

    /// Throws if the mixer can't be created.
    explicit SfzTexts(const velmo_memory_functions* memory = nullptr);
    ~SfzTexts();
    SfzTexts(const SfzTexts&) = delete;
    SfzTexts& operator=(const SfzTexts&) = delete;

    /// Loads the text as a new patch. If the text is invalid, `error` describes the problem.
    velmo_result load(const std::string& text, const std::string& path = patchPath);
    /// Like load(), but throws if the text is invalid.
    velmo_sfz_patch* add(const std::string& text, const std::string& path = patchPath);
    velmo_sfz_patch* patch(uint32_t index);

    /// Removes unused audio files from the mixer. Returns the sorted paths of the remaining files.
    std::vector<std::string> referencedFiles();
    /// Returns the path of the audio file for each region of the patch.
    std::vector<std::string> playedFiles(const velmo_sfz_patch* patch);

    std::map<std::string, std::string> files;
    /// Called before a file is opened.
    std::function<void(const std::string& path)> onOpen;
    velmo_sfz_parser_error error;
    velmo_mixer* mixer = nullptr;
};

/// Returns the value of an opcode for a section. This can be the section's own value, the value of its group, or the
/// default. Returns nothing if the opcode isn't set and has no default.
std::optional<double> opcodeValue(velmo_sfz_patch* patch, uint32_t section, velmo_sfz_opcode_index opcode,
                                  int suffix = velmo_sfz_no_suffix);

/// Returns the text of a typical sampled instrument. Each key has five velocity layers and four round robins, and each
/// region has its own sample.
std::string instrumentText(int regions);

} // namespace test
