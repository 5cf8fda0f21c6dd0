#include "testing/StreamInMemory.h"

#include "support/Files.h"

namespace test
{
namespace
{

StreamInMemory::Bytes& bytesOf(void* instance)
{
    return *static_cast<StreamInMemory::Bytes*>(instance);
}

std::int64_t readBytes(void* instance, void* buffer, std::int64_t size, std::uint8_t)
{
    StreamInMemory::Bytes& bytes = bytesOf(instance);
    if (bytes.unreadable)
        return velmo_read_error;
    const std::size_t count = bytes.data.copy(static_cast<char*>(buffer), size, bytes.position);
    bytes.position += count;
    bytes.delivered += count;
    return static_cast<std::int64_t>(count);
}

bool seekBytes(void* instance, std::uint64_t position)
{
    if (position > bytesOf(instance).data.size())
        return false;
    bytesOf(instance).position = position;
    return true;
}

constexpr velmo_data_reader_functions reader{.read = readBytes,
                                             .seek = seekBytes,
                                             .get_size = [](void* instance) -> std::uint64_t
                                             { return bytesOf(instance).data.size(); },
                                             .get_position = [](void* instance) { return bytesOf(instance).position; }};

} // namespace

StreamInMemory::StreamInMemory(void (*populate)(velmo_decoder*), const velmo_memory_functions* memory) : memory(memory)
{
    populate(&table);
    instance = table.create_instance(memory, table.user_data);
}

StreamInMemory::~StreamInMemory()
{
    if (instance != nullptr)
        table.free_instance(instance, memory);
}

velmo_result StreamInMemory::open(std::string data)
{
    return table.open(instance, &reader, &opened.emplace_back(Bytes{std::move(data)}));
}

std::vector<float> StreamInMemory::read(std::uint32_t frames)
{
    const std::size_t channels = table.get_channels(instance);
    std::vector<float> samples(frames * channels);
    lastResult = table.read(instance, samples.data(), &frames);
    samples.resize(frames * channels);
    return samples;
}

std::string encodeFlac(const Audio& audio, int bits, bool withSeekTable)
{
    const TempDir folder;
    writeFlac(folder / "sample.flac", audio, bits, withSeekTable);
    return readFile(folder / "sample.flac");
}

} // namespace test
