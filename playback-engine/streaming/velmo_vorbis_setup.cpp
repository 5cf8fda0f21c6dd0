// The mappings are the last part but one, and nothing says where they begin: the parts before them are read over.
#include "streaming/velmo_vorbis_setup.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace
{

constexpr uint64_t signature_bits = 7 * 8;

/// The lowest bit of each byte comes first. Beyond the end there are zeros.
struct bit_reader
{
    std::span<const uint8_t> bytes;
    uint64_t position;

    uint32_t take(int count)
    {
        uint32_t value = 0;
        for (int bit = 0; bit < count; ++bit, ++position)
            if (position / 8 < bytes.size())
                value |= (bytes[position / 8] >> position % 8 & 1u) << bit;
        return value;
    }

    void skip(uint64_t count) { position += count; }
};

/// Reads over a list that begins with its length less one.
template <typename SkipElement>
void skip_list(bit_reader* bits, int length_bits, SkipElement skip_element)
{
    for (uint32_t count = bits->take(length_bits) + 1; count > 0; --count)
        skip_element(bits);
}

void skip_code_lengths(bit_reader* bits, uint32_t entries)
{
    constexpr int longest_code = 32;
    const bool is_ordered = bits->take(1);
    if (is_ordered)
    {
        bits->skip(5);
        uint32_t entry = 0;
        for (int length = 0; length < longest_code && entry < entries; ++length)
            entry += bits->take(std::bit_width(entries - entry));
        return;
    }
    const bool is_sparse = bits->take(1);
    for (uint32_t entry = 0; entry < entries; ++entry)
        if (!is_sparse || bits->take(1))
            bits->skip(5);
}

/// The greatest number whose power `dimensions` is at most `entries`.
uint64_t count_lattice_values(uint32_t entries, uint32_t dimensions)
{
    const double root = std::floor(std::pow(entries, 1.0 / dimensions));
    return static_cast<uint64_t>(std::pow(root + 1, dimensions) <= entries ? root + 1 : root);
}

void skip_codebook(bit_reader* bits)
{
    bits->skip(24);
    const uint32_t dimensions = bits->take(16);
    const uint32_t entries = bits->take(24);
    skip_code_lengths(bits, entries);

    const uint32_t lookup_type = bits->take(4);
    if (lookup_type == 0)
        return;
    bits->skip(2 * 32);
    const uint32_t value_bits = bits->take(4) + 1;
    bits->skip(1);
    bits->skip(value_bits *
               (lookup_type == 1 ? count_lattice_values(entries, dimensions) : uint64_t{entries} * dimensions));
}

void skip_time_transform(bit_reader* bits)
{
    bits->skip(16);
}

void skip_floor(bit_reader* bits)
{
    bits->skip(16);
    std::array<uint32_t, 16> partitions_of_class{};
    uint32_t class_count = 0;
    for (uint32_t partitions = bits->take(5); partitions > 0; --partitions)
    {
        const uint32_t used = bits->take(4);
        ++partitions_of_class[used];
        class_count = std::max(class_count, used + 1);
    }
    uint32_t points = 0;
    for (uint32_t index = 0; index < class_count; ++index)
    {
        points += partitions_of_class[index] * (bits->take(3) + 1);
        const uint32_t subclass_bits = bits->take(2);
        bits->skip((subclass_bits > 0 ? 8 : 0) + (8u << subclass_bits));
    }
    bits->skip(2);
    bits->skip(bits->take(4) * points);
}

void skip_residue(bit_reader* bits)
{
    bits->skip(16 + 3 * 24);
    const uint32_t classifications = bits->take(6) + 1;
    bits->skip(8);
    uint32_t books = 0;
    for (uint32_t index = 0; index < classifications; ++index)
    {
        books += std::popcount(bits->take(3));
        if (bits->take(1))
            books += std::popcount(bits->take(5));
    }
    bits->skip(8 * books);
}

} // namespace

bool velmo_vorbis_has_submaps(std::span<const uint8_t> setup, uint8_t channels)
{
    bit_reader bits{setup, signature_bits};
    skip_list(&bits, 8, skip_codebook);
    skip_list(&bits, 6, skip_time_transform);
    skip_list(&bits, 6, skip_floor);
    skip_list(&bits, 6, skip_residue);

    bool has_submaps = false;
    const auto read_mapping = [&](bit_reader* mapping)
    {
        mapping->skip(16);
        has_submaps |= mapping->take(1) && mapping->take(4) > 0;
        if (mapping->take(1))
            mapping->skip((mapping->take(8) + 1) * 2 * std::bit_width(channels - 1u));
        // The reserved bits, and the only submap.
        mapping->skip(2 + 3 * 8);
    };
    skip_list(&bits, 6, read_mapping);
    return has_submaps;
}
