// A mixer with one SFZ player whose files are texts in memory: for what can be seen without playing.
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

    /// Throws if the mixer can't be made.
    explicit SfzTexts(const velmo_memory_functions* memory = nullptr);
    ~SfzTexts();
    SfzTexts(const SfzTexts&) = delete;
    SfzTexts& operator=(const SfzTexts&) = delete;

    /// Stores the text and appends it as a patch; `error` tells of a parse error.
    velmo_result load(const std::string& text, const std::string& path = patchPath);
    /// The same, for a text that must load: throws otherwise.
    velmo_sfz_patch* add(const std::string& text, const std::string& path = patchPath);
    velmo_sfz_patch* patch(uint32_t index);

    /// The paths that the mixer's file table keeps once the unreferenced ones are removed, sorted.
    std::vector<std::string> referencedFiles();
    /// For each compiled region of a patch in the player, the path of the audio file that a voice would open.
    std::vector<std::string> playedFiles(const velmo_sfz_patch* patch);

    std::map<std::string, std::string> files;
    /// Called before a file is opened.
    std::function<void(const std::string& path)> onOpen;
    velmo_sfz_parser_error error;
    velmo_mixer* mixer = nullptr;
};

/// The value that holds for a section: its own, its group's or the default.
std::optional<double> opcodeValue(velmo_sfz_patch* patch, uint32_t section, velmo_sfz_opcode_index opcode,
                                  int suffix = velmo_sfz_no_suffix);

/// A sampled instrument: groups of five layers and four round robins, each region with a sample of its own.
std::string instrumentText(int regions);

} // namespace test
