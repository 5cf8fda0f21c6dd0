#include "Decoders/OggPages.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace Sampler
{
namespace
{

constexpr std::string_view pageMarker = "OggS";
constexpr std::size_t headerSize = 27;
/// The header of each page contains a number at this offset: how many frames the stream has up to the end of the page.
/// If no packet ends in the page, the number is `countIsUnset`.
constexpr std::size_t countOffset = 6;
constexpr auto countIsUnset = ~std::uint64_t{0};
constexpr std::uint64_t largestPage = headerSize + 255 + 255 * 255;

} // namespace

bool startsLikeOggFlac(const DecoderInput& input)
{
    // The last byte of the header is the number of segments in the page. The sizes of the segments follow, one byte
    // each, and then the first packet.
    char header[headerSize], packet[5];
    return input.readExactly(header, sizeof header) &&
           std::string_view(header, sizeof header).starts_with(pageMarker) &&
           input.seek(headerSize + static_cast<std::uint8_t>(header[headerSize - 1])) &&
           input.readExactly(packet, sizeof packet) && std::string_view(packet, sizeof packet) == "\177FLAC";
}

std::uint64_t findLengthInOgg(const DecoderInput& input)
{
    std::string end(std::min(input.getSize(), largestPage), '\0');
    if (end.size() < headerSize || !input.seek(input.getSize() - end.size()) ||
        !input.readExactly(end.data(), end.size()))
        return 0;

    const auto lastPage = end.rfind(pageMarker, end.size() - headerSize);
    if (lastPage == end.npos)
        return 0;
    std::uint64_t count = 0;
    for (int byte = 7; byte >= 0; --byte)
        count = count << 8 | static_cast<std::uint8_t>(end[lastPage + countOffset + byte]);
    return count != countIsUnset ? count : 0;
}

} // namespace Sampler
