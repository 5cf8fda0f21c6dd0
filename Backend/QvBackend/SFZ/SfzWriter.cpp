// Writes groups and regions as SFZ text.

#include "QvBackend/SFZ/SfzText.h"

#include <ostream>

namespace Qv::Backend::SFZ
{
namespace
{

using namespace std::string_view_literals;

/// Returns false if the value would be read back differently. SFZ has no escape characters, but a file name may contain
/// any text that a user has typed.
bool isWritable(std::string_view key, std::string_view value)
{
    const bool hasBlank = value.find_first_of(" \t") != value.npos;
    return !value.empty() && value.find_first_of("<=\r\n\0"sv) == value.npos && value.find("//") == value.npos &&
           (!hasBlank || key == sampleOpcode);
}

void printSection(std::ostream& output, const Section& section, char separator)
{
    output << '<' << section.header << '>';
    for (const auto& [key, value] : section.opcodes)
    {
        if (!isWritable(key, value))
            throw SyntaxError("The value of '" + key + "' cannot be written as SFZ text: " + value);
        output << separator << key << '=' << value;
    }
    output << '\n';
}

} // namespace

void printSfzContent(std::ostream& output, const Sections& sections)
{
    const Section* writtenGroup = nullptr;
    const Section* group = nullptr;
    const auto printGroup = [&] { printSection(output, *(writtenGroup = group), '\n'); };

    for (const Section& section : sections)
    {
        if (section.header == groupHeader)
        {
            group = &section;
            if (!section.opcodes.empty())
                printGroup();
        }
        else if (section.header == regionHeader && !section.opcodes.empty())
        {
            if (group != writtenGroup && writtenGroup != nullptr && !writtenGroup->opcodes.empty())
                printGroup();
            printSection(output, section, ' ');
        }
    }
}

} // namespace Qv::Backend::SFZ
