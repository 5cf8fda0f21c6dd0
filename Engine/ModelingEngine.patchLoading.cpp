// The part of ModelingEngine that loads, replaces and removes patches. A patch is read, parsed, edited and freed while
// it doesn't belong to the engine. The locks are only held for the moment in which it's added or removed, so the other
// patches keep playing.

#include "ModelingEngine.h"

#include "ArchivePath.h"
#include "Stringer.h"
#include "velmo_sfz_player.h"

#include <array>
#include <memory>

namespace Sampler
{
namespace
{

struct DestroyPatch
{
    void operator()(velmo_sfz_patch* patch) const { velmo_sfz_patch_destroy(patch); }
};
using DetachedPatch = std::unique_ptr<velmo_sfz_patch, DestroyPatch>;

/// Calls `load(enginePath, &parserError, &patch)`, and then `steps.rewrite` to edit the loaded patch.
template <typename Load>
DetachedPatch preparePatch(const FailureMessage& message, const std::string& path, const PatchLoadSteps& steps,
                           Load load)
{
    velmo_sfz_parser_error error;
    velmo_sfz_patch* loaded = nullptr;
    const velmo_result result = load(securefilesystem::hideBackslashes(path).c_str(), &error, &loaded);
    DetachedPatch patch(loaded);
    if (result != velmo_success)
    {
        std::string details = stringer(message.text, "\nFile: ", securefilesystem::showBackslashes(path), ".\n");
        if (error.type != velmo_sfz_parser_error_none)
            details += getParserErrorMessage(error.type, error.line, error.character);
        throwEngineErrorOnFailure(result, {details.c_str(), message.where});
    }

    if (steps.rewrite)
        steps.rewrite(*patch);
    throwEngineErrorOnFailure(velmo_sfz_patch_update_internal_properties(patch.get(), false), message);
    return patch;
}

} // namespace

std::string getParserErrorMessage(std::uint8_t type, std::uint32_t line, std::uint32_t character)
{
    static constexpr std::array texts{"Undefined patch definition parsing error.",
                                      "Unknown opcode.",
                                      "Malformed opcode.",
                                      "Opcode value too small.",
                                      "Opcode value too large.",
                                      "Opcode value unreqcognized.",
                                      "Patch definition too large.",
                                      "No initial region or group."};
    return stringer("Parse error on line ", line, " character ", character, ".\n",
                    texts[type < texts.size() ? type : 0], "\n");
}

std::uint32_t ModelingEngine::sfzPlayerGeneratorSetPatch(const std::string& generator, const std::string& path,
                                                         std::uint32_t loadFlags, std::uint16_t port,
                                                         std::uint8_t channel, const PatchLoadSteps& steps)
{
    const FailureMessage message = "Error when setting sfz player patch.";
    DetachedPatch detached =
        preparePatch(message, path, steps,
                     [&](const char* enginePath, velmo_sfz_parser_error* error, velmo_sfz_patch** loaded) {
                         return velmo_sfz_player_generator_load_patch(getMixer(), generator.c_str(), enginePath,
                                                                      loadFlags, error, loaded);
                     });
    throwEngineErrorOnFailure(
        velmo_sfz_player_generator_reference_samples(getMixer(), generator.c_str(), detached.get()), message);

    const std::lock_guard bridge(*this);
    const auto index = get<std::uint32_t>(message, velmo_mixer_sfz_player_generator_attach_patch, generator,
                                          detached.get(), port, channel);
    detached.release();
    try
    {
        if (steps.configure)
            steps.configure(index);
    }
    catch (...)
    {
        // Remove the patch here, because the caller can't remove it without its index.
        sfzPlayerGeneratorRemovePatch(generator, index);
        throw;
    }
    return index;
}

void ModelingEngine::sfzPlayerGeneratorOverridePatch(const std::string& generator, std::uint32_t patch,
                                                     const std::string& path, std::uint32_t loadFlags,
                                                     std::uint16_t port, std::uint8_t channel,
                                                     const PatchLoadSteps& steps)
{
    // Unlike sfzPlayerGeneratorSetPatch(), don't add the samples to the engine's list of audio files here. That could
    // block the audio thread, which can call this function too.
    const FailureMessage message = "Error overriding sfz player patch.";
    const DetachedPatch detached =
        preparePatch(message, path, steps,
                     [&](const char* enginePath, velmo_sfz_parser_error* error, velmo_sfz_patch** loaded)
                     {
                         return velmo_sfz_player_generator_reload_patch(getMixer(), generator.c_str(), patch,
                                                                        enginePath, loadFlags, error, loaded);
                     });

    const std::lock_guard bridge(*this);
    call(message, velmo_mixer_sfz_player_generator_replace_patch, generator, patch, detached.get(), port, channel);
    if (steps.configure)
        steps.configure(patch);
}

void ModelingEngine::sfzPlayerGeneratorRemovePatch(const std::string& generator, std::uint32_t patch)
{
    velmo_sfz_patch_destroy(get<velmo_sfz_patch*>("Error when removing sfz player patch.",
                                                  velmo_mixer_sfz_player_generator_detach_patch, generator, patch));
}

void ModelingEngine::sfzPlayerGeneratorEndRemovedNotes(const std::string& generator)
{
    call("Error when ending the notes of removed patches.", velmo_mixer_sfz_player_generator_end_removed_notes,
         generator);
}

} // namespace Sampler
