// Turns a decoder class into a table of functions that the engine can call.

#pragma once

#include "Decoders/DecoderInput.h"
#include "velmo_tables.h"

#include <algorithm>
#include <memory>
#include <new>

namespace Sampler
{

/// The engine provides the memory for each Decoder, and passes its memory functions to the constructor. The members of
/// Decoder must not throw, because the engine can't handle exceptions and would never release its locks.
template <typename Decoder, std::size_t NameSize>
velmo_decoder makeDecoderTable(const char (&name)[NameSize])
{
    static constexpr auto decoder = [](void* instance) { return static_cast<Decoder*>(instance); };

    velmo_decoder table{
        .create_instance = [](const velmo_memory_functions* memory, void*) noexcept -> void*
        {
            void* const room = memory != nullptr ? memory->malloc(sizeof(Decoder), memory->user_data) : nullptr;
            return room != nullptr ? new (room) Decoder(*memory) : nullptr;
        },
        .open =
            [](void* instance, const velmo_data_reader_functions* reader, void* readerInstance) noexcept {
                return decoder(instance)->open(DecoderInput{reader, readerInstance});
            },
        .close = [](void* instance) noexcept { decoder(instance)->close(); },
        .read = [](void* instance, float* samples, uint32_t* frames) noexcept
        { return decoder(instance)->read(samples, *frames); },
        .seek = [](void* instance, uint32_t frame) noexcept { return decoder(instance)->seek(frame); },
        .get_position = [](void* instance) noexcept { return decoder(instance)->getPosition(); },
        .get_length = [](void* instance) noexcept { return decoder(instance)->getLength(); },
        .get_sample_rate = [](void* instance) noexcept { return decoder(instance)->getSampleRate(); },
        .get_channels = [](void* instance) noexcept { return decoder(instance)->getChannels(); },
        .free_instance =
            [](void* instance, const velmo_memory_functions* memory) noexcept
        {
            std::destroy_at(decoder(instance));
            if (memory != nullptr)
                memory->free(instance, memory->user_data);
        }};

    static_assert(NameSize <= velmo_decoder_name_capacity);
    std::copy_n(name, NameSize, table.name);
    return table;
}

} // namespace Sampler
