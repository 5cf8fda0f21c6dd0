// Reading and writing SFZ text, for code that examines or copies patch files. It knows the syntax alone: what the
// opcodes mean and which values they take is the engine's business. Any thread but the audio thread.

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

/// Reads a text as the engine does: headers and names come out in lower case, and of two values for one opcode only
/// the later is kept. Values are as written. Throws a SyntaxError that names `origin` and the line, also for a text
/// without any header.
Sections parseText(std::string_view text, std::string_view origin = "SFZ text");

/// A plain file, or one inside a ".qvmeta" that the Base64 key opens. Also throws the secure file system's errors.
Sections parseFile(const std::string& path, const std::string& keyText);

/// The same, but empty when the file can't be read or parsed.
std::optional<Sections> parseFileFromQvMeta(const std::string& path, const std::string& keyText);

/// Writes the groups and regions that have opcodes. An empty group is written only where the regions after it would
/// otherwise fall into the group before. Throws a SyntaxError for a value that wouldn't be read back as one value.
void printSfzContent(std::ostream& output, const Sections& sections);

} // namespace Qv::Backend::SFZ
