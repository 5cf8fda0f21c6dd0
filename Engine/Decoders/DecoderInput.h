// The file from which a decoder reads its bytes.

#pragma once

#include "velmo_tables.h"

#include <cstdint>

namespace Sampler
{

/// The functions of a data reader, and the reader itself. Both belong to the engine. Reading may wait for the disk.
struct DecoderInput
{
    const velmo_data_reader_functions* functions = nullptr;
    void* instance = nullptr;

    /// Returns the number of bytes that were read, or a negative number if reading fails.
    std::int64_t read(void* buffer, std::size_t size) const
    {
        return functions->read(instance, buffer, static_cast<std::int64_t>(size), true);
    }
    bool readExactly(void* buffer, std::size_t size) const
    {
        return read(buffer, size) == static_cast<std::int64_t>(size);
    }

    bool seek(std::uint64_t position) const { return functions->seek(instance, position); }
    std::uint64_t getPosition() const { return functions->get_position(instance); }
    std::uint64_t getSize() const { return functions->get_size(instance); }
};

} // namespace Sampler
