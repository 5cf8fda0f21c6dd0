#include "Decoders/FlacDecoder.h"

#include "Decoders/DecoderTable.h"
#include "Decoders/FlacStream.h"
#include "Decoders/OggPages.h"
#include "SamplerDataReader.h"

#include <algorithm>
#include <string_view>

namespace Sampler
{
namespace
{

/// Checks the first bytes of the file. Without this check, libFLAC would read a file of another format to its end,
/// because it searches for FLAC data.
bool startsLikeFlac(const DecoderInput& input)
{
    const auto nextBytesAre = [&input](std::string_view marker)
    {
        char bytes[4];
        return input.readExactly(bytes, marker.size()) && marker == std::string_view(bytes, marker.size());
    };
    if (nextBytesAre("fLaC"))
        return true;

    // There may be an ID3 tag before the FLAC data. It begins with a marker, a version and flags. Then comes its size,
    // in four bytes that use seven bits each.
    std::uint8_t tag[7];
    if (!input.seek(0) || !nextBytesAre("ID3") || !input.readExactly(tag, sizeof tag))
        return false;
    std::uint64_t tagSize = 0;
    for (const std::uint8_t byte : std::span(tag).last(4))
        tagSize = tagSize << 7 | (byte & 0x7F);
    return input.seek(input.getPosition() + tagSize) && nextBytesAre("fLaC");
}

class FlacDecoder
{
public:
    explicit FlacDecoder(const velmo_memory_functions&) {}

    velmo_result open(DecoderInput input) noexcept
    {
        close();
        if (input.functions == nullptr)
            return velmo_error_unknown;
        const bool isPlain = startsLikeFlac(input);
        const bool isInOgg = !isPlain && input.seek(0) && startsLikeOggFlac(input);
        if (!(isPlain || isInOgg) || !input.seek(0))
            return velmo_error_unknownformat;

        position = 0;
        const velmo_result result = openStream(input, isInOgg);
        if (result != velmo_success)
            close();
        return result;
    }

    void close() noexcept { stream.reset(); }

    velmo_result read(float* samples, std::uint32_t& frames) noexcept
    {
        const std::uint32_t start = position;
        const std::uint32_t end = start + std::min(frames, getLength() - start);
        while (position < end)
        {
            const std::span<const float> decoded = stream->samplesFrom(position);
            if (decoded.empty())
                break;
            const std::size_t count = std::min<std::size_t>(decoded.size() / getChannels(), end - position);
            samples = std::copy_n(decoded.data(), count * getChannels(), samples);
            position += static_cast<std::uint32_t>(count);
        }
        frames = position - start;
        return frames > 0 ? velmo_success : velmo_error_reading;
    }

    velmo_result seek(std::uint32_t frame) noexcept
    {
        if (frame >= getLength())
            return velmo_error_invalidinput;
        if (stream->samplesFrom(frame).empty())
            return velmo_error_reading;
        position = frame;
        return velmo_success;
    }

    std::uint32_t getPosition() const noexcept { return position; }
    std::uint32_t getLength() const noexcept { return static_cast<std::uint32_t>(stream->getInfo().frames); }
    std::uint32_t getSampleRate() const noexcept { return stream->getInfo().sampleRate; }
    std::uint8_t getChannels() const noexcept { return stream->getInfo().channels; }

private:
    velmo_result openStream(DecoderInput input, bool isInOgg) noexcept
    {
        try
        {
            stream = std::make_unique<FlacStream>();
            if (!stream->open(input, isInOgg))
                return velmo_error_unknownformat;
        }
        catch (const std::bad_alloc&)
        {
            return velmo_error_outofmemory;
        }

        const FlacStream::Info& info = stream->getInfo();
        if (info.frames == 0 || info.sampleRate == 0)
            return velmo_error_unknownformat;
        return info.frames <= info.sampleRate || info.hasSeekPoints ? velmo_success : velmo_error_invalidformat;
    }

    std::unique_ptr<FlacStream> stream;
    std::uint32_t position = 0;
};

} // namespace

void velmo_flac_decoder_populate_struct(velmo_decoder* table)
{
    *table = makeDecoderTable<FlacDecoder>("FLAC");
}

bool lacksSeekTable(const std::string& path)
{
    SamplerDataReaderProvider provider;
    const velmo_data_reader_functions& functions = *provider.getFunctions();
    SamplerDataReader file(provider);
    return functions.open(&file, path.c_str()) &&
           FlacDecoder(velmo_system_memory_functions).open({&functions, &file}) == velmo_error_invalidformat;
}

} // namespace Sampler
