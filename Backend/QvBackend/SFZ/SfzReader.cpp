// Parses SFZ text. The grammar is written with Boost.Spirit.

#include "QvBackend/SFZ/SfzText.h"

#include "Backend/Strings/StringUtils.h"
#include "SecureFilesystem.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/spirit/home/x3.hpp>

namespace Qv::Backend::SFZ
{
namespace
{

namespace x3 = boost::spirit::x3;

constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";

namespace grammar
{

// Don't use the character classes of Boost.Spirit here, because they depend on the locale and reject bytes above 127.
const auto blank = x3::lit(' ') | '\t';
const auto comment = "//" >> *(x3::char_ - x3::eol);
const auto gap = *(blank | x3::eol | comment);
const auto name = x3::raw[+(x3::char_('a', 'z') | x3::char_('A', 'Z') | x3::char_('0', '9') | x3::char_('_'))];

/// A word of a value. A word that is followed by an equals sign is the name of the next opcode instead. So the parser
/// knows where a file name with spaces ends.
const auto word = +(x3::char_ - (blank | x3::eol | '<' | '=' | '\0' | "//")) >> !x3::lit('=');
const auto value = x3::raw[word];
const auto fileName = x3::omit[*blank] >> x3::raw[word % +blank];

} // namespace grammar

template <typename Context>
std::string matchedText(const Context& context)
{
    const auto& range = x3::_attr(context);
    return {range.begin(), range.end()};
}

/// Parses the text up to the first error, and returns the rest of the text. The rest is empty if there is no error.
std::string_view readSections(std::string_view text, Sections& sections)
{
    std::string key;
    const auto takeKey = [&](const auto& context)
    { key = boost::to_lower_copy(matchedText(context), std::locale::classic()); };
    const auto addSection = [&] { sections.push_back({key, {}}); };
    const auto addOpcode = [&](const auto& context)
    {
        sections.back().opcodes.erase(key);
        sections.back().opcodes.set(key, matchedText(context));
    };
    const auto isSample = [&](const auto& context) { x3::_pass(context) = key == sampleOpcode; };

    using namespace grammar;
    const auto header = '<' >> name[takeKey] >> x3::lit('>')[addSection];
    const auto opcode = name[takeKey] >> '=' >> ((x3::eps[isSample] >> fileName[addOpcode]) | value[addOpcode]);
    const auto file = gap >> *(header >> gap >> *(opcode >> gap));

    auto position = text.begin();
    x3::parse(position, text.end(), file);
    return {position, text.end()};
}

/// Line ends can be LF, CR LF or CR.
std::size_t countLineEnds(std::string_view text)
{
    std::size_t count = 0;
    for (std::size_t index = 0; index < text.size(); ++index)
        count += text[index] == '\n' || (text[index] == '\r' && text.substr(index + 1, 1) != "\n");
    return count;
}

} // namespace

Sections parseText(std::string_view text, std::string_view origin)
{
    if (text.starts_with(byteOrderMark))
        text.remove_prefix(byteOrderMark.size());

    Sections sections;
    const auto rest = readSections(text, sections);
    if (rest.empty() && !sections.empty())
        return sections;

    const auto line = 1 + countLineEnds(text.substr(0, text.size() - rest.size()));
    throw SyntaxError(Sampler::StringUtils::concat(origin, ", line ", line, ": expected a header",
                                                   sections.empty() ? "." : " or an opcode with a value."));
}

Sections parseFile(const std::string& path, const std::string& keyText)
{
    using securefilesystem::MetadataFilesystem;
    const auto key = MetadataFilesystem::DepositPublicKey(securefilesystem::crypto::keys::DecodeKey(keyText));
    auto text = MetadataFilesystem::ReadWholeFile(path, key);
    // Remove zeros at the end, because archived files may be padded with them.
    text.erase(text.find_last_not_of('\0') + 1);
    return parseText(text, path);
}

std::optional<Sections> parseFileFromQvMeta(const std::string& path, const std::string& keyText)
{
    try
    {
        return parseFile(path, keyText);
    }
    catch (const std::exception&)
    {
        return std::nullopt;
    }
}

} // namespace Qv::Backend::SFZ
