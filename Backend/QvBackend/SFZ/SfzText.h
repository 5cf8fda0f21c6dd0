// Functions that read and write SFZ text. They know only the syntax, not the meaning of the opcodes.
//
// The functions are thread-safe, but must not be called on the audio thread.

#pragma once

#include "QvBackend/SFZ/QvSFZKeyValMap.h"

#include <iosfwd>
#include <optional>
#include <stdexcept>

namespace Qv::Backend::SFZ
{

inline constexpr std::string_view groupHeader = "group", regionHeader = "region", sampleOpcode = "sample";

struct Section
{
    /// Without the angle brackets.
    std::string header;
    Sampler::QvSFZKeyValMap opcodes;

    bool operator==(const Section&) const = default;
};

using Sections = std::vector<Section>;

class SyntaxError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// Reads the text by the same rules as the engine. Converts headers and the names of opcodes to lower case. If a
/// section contains the same opcode twice, keeps only the later value.
///
/// Throws a `SyntaxError` with `origin` and the line number if the text isn't valid or has no headers.
Sections parseText(std::string_view text, std::string_view origin = "SFZ text");

/// Like parseText(), but reads a plain file, or a file inside a ".qvmeta" archive that the Base64 key `keyText` can
/// open. Also throws the exceptions in SecureFileErrors.h.
Sections parseFile(const std::string& path, const std::string& keyText);

/// Like parseFile(), but returns `std::nullopt` if the file can't be read or parsed.
std::optional<Sections> parseFileFromQvMeta(const std::string& path, const std::string& keyText);

/// Writes all groups and regions that have opcodes. A group without opcodes is only written if its regions would
/// otherwise belong to the previous group. Throws a `SyntaxError` if a value couldn't be read back correctly.
void printSfzContent(std::ostream& output, const Sections& sections);

} // namespace Qv::Backend::SFZ
