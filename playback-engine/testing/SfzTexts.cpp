/*
 * Lets a mixer load SFZ patches from strings and looks up what has become of them. load() stores
 * the text in `files` and then asks the generator for that path, which leads back to the reader
 * callbacks below. They find texts by the exact path, so any path without an entry, such as that
 * of a sample, fails to open. The callbacks hold a pointer to the SfzTexts, which therefore must
 * not move.
 */
#include "testing/SfzTexts.h"

#include "mixer/velmo_mixer.h"
#include "runtime/velmo_memory.h"
#include "sfz/velmo_sfz_patch.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>
#include <string_view>

namespace test
{
namespace
{

struct Reader
{
    SfzTexts* owner;
    // A view into the string in `files`. Adding other entries to the map doesn't disturb it, but
    // the entry itself must not be replaced or erased while it is being read.
    std::string_view text;
    uint64_t position;
};

Reader& readerOf(void* instance)
{
    return *static_cast<Reader*>(instance);
}

void* create(const velmo_memory_functions* memory, void* owner)
{
    auto* reader = velmo_allocate_zeroed<Reader>(memory);
    if (reader)
        reader->owner = static_cast<SfzTexts*>(owner);
    return reader;
}

bool open(void* instance, const char* path)
{
    SfzTexts* owner = readerOf(instance).owner;
    // Called before the lookup, so the function can still add or change the file that is about to
    // be opened.
    if (owner->onOpen)
        owner->onOpen(path);
    const auto file = owner->files.find(path);
    if (file == owner->files.end())
        return false;
    readerOf(instance) = {owner, file->second, 0};
    return true;
}

int64_t read(void* instance, void* buffer, int64_t size, uint8_t)
{
    Reader& reader = readerOf(instance);
    // Copies at most what is left: at position 8 of 10 bytes, a request for 4 returns 2, and the
    // next one returns 0. copy() throws if the position is beyond the end, which seek() prevents.
    const size_t count = reader.text.copy(static_cast<char*>(buffer), size, reader.position);
    reader.position += count;
    return static_cast<int64_t>(count);
}

bool seek(void* instance, uint64_t position)
{
    // The position directly at the end is allowed; a read from there returns 0 bytes.
    if (position > readerOf(instance).text.size())
        return false;
    readerOf(instance).position = position;
    return true;
}

} // namespace

SfzTexts::SfzTexts(const velmo_memory_functions* memory)
{
    const velmo_data_reader_functions reader = {
        .create_instance = create,
        .open = open,
        .close = [](void*) {},
        .read = read,
        .seek = seek,
        .get_size = [](void* instance) -> uint64_t { return readerOf(instance).text.size(); },
        .get_position = [](void* instance) { return readerOf(instance).position; },
        .free_instance = [](void* instance, const velmo_memory_functions* table) { velmo_deallocate(table, instance); },
        .user_data = this};
    mixer = velmo_initialize(nullptr, 1, &reader, nullptr, 48000, 2, 512, memory);
    if (!mixer || velmo_add_sfz_player_generator(mixer, generator) != velmo_success)
    {
        // The destructor doesn't run if the constructor throws, so the mixer must be freed here.
        velmo_free(mixer);
        throw std::runtime_error("no mixer");
    }
}

SfzTexts::~SfzTexts()
{
    velmo_free(mixer);
}

velmo_result SfzTexts::load(const std::string& text, const std::string& path)
{
    // Must come first, because the next call opens this path. A second text with the same path
    // replaces the first.
    files[path] = text;
    return velmo_sfz_player_generator_set_patch(mixer, generator, path.c_str(), 0, &error.type, &error.line,
                                                &error.character, 0, 0);
}

velmo_sfz_patch* SfzTexts::add(const std::string& text, const std::string& path)
{
    if (load(text, path) != velmo_success)
        throw std::runtime_error("parse error " + std::to_string(error.type) + " in: " + text.substr(0, 200));
    // Takes the patch with the highest index as the one that was just loaded.
    return patch(velmo_sfz_player_generator_get_patch_count(mixer, generator) - 1);
}

velmo_sfz_patch* SfzTexts::patch(uint32_t index)
{
    velmo_sfz_patch* handle = nullptr;
    if (velmo_call_locked(mixer, velmo_mixer_sfz_player_generator_get_patch, generator, index, &handle) !=
        velmo_success)
        throw std::runtime_error("no such patch");
    return handle;
}

std::vector<std::string> SfzTexts::referencedFiles()
{
    // Without this step, the list would also contain files that no patch uses any more. The result
    // is sorted so that tests don't depend on the mixer's order.
    velmo_remove_unreferenced_audio_files(mixer);
    std::vector<std::string> paths;
    for (uint32_t i = 0; i < velmo_get_audio_file_count(mixer); ++i)
        paths.emplace_back(velmo_get_audio_file_name(mixer, i));
    std::ranges::sort(paths);
    return paths;
}

std::vector<std::string> SfzTexts::playedFiles(const velmo_sfz_patch* patch)
{
    std::vector<std::string> paths;
    for (const velmo_sfz_region& region : patch->content.regions.regions)
    {
        const char* path = velmo_get_audio_file_name(mixer, velmo_sfz_patch_get_audio_file(patch, &region));
        // A region without a file name still gets an entry, so the indices of the result match
        // those of the regions.
        paths.emplace_back(path ? path : "(none)");
    }
    return paths;
}

std::optional<double> opcodeValue(velmo_sfz_patch* patch, uint32_t section, velmo_sfz_opcode_index opcode, int suffix)
{
    double value = 0;
    // The index isn't checked, so `section` must exist in the patch.
    const velmo_sfz_section* found = &velmo_sfz_patch_get_sections(patch)[section];
    if (!velmo_sfz_section_get_opcode_value(patch, found, opcode, suffix, &value, true, true, true))
        return std::nullopt;
    return value;
}

std::string instrumentText(int regions)
{
    std::ostringstream text;
    for (int i = 0; i < regions; ++i)
    {
        // Four successive regions share a layer and differ in their seq_position. Region 27
        // belongs to the group with key 22 and gets layer 27 / 4 % 5 = 1, so velocities 26 to 50,
        // and seq_position 4.
        const int layer = i / 4 % 5;
        // A new key begins every 20 regions. The keys run from 21 to 108 and start again at 21
        // after 1760 regions.
        if (i % 20 == 0)
            text << "<group> ampeg_release=0.4 amp_veltrack=60 seq_length=4 key=" << 21 + i / 20 % 88 << '\n';
        // The layers are 25 velocities wide, except that the top one runs from 101 to 127, so no
        // velocity from 1 to 127 is left out.
        text << "<region> sample=..\\Samples\\Violin Sustain " << i << ".wav lovel=" << layer * 25 + 1
             << " hivel=" << (layer == 4 ? 127 : layer * 25 + 25) << " seq_position=" << i % 4 + 1
             << " offset=120 tune=-3 volume=-1.5\n";
    }
    return text.str();
}

} // namespace test
