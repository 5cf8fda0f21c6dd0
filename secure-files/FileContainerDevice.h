// Reads the content of a container through Boost.Iostreams: `boost::iostreams::stream<FileContainerDevice> in(helper)`.
#pragma once

#include "SecureFileReadHelper.h"

#include <boost/iostreams/categories.hpp>

#include <algorithm>
#include <ios>

namespace securefilesystem::container
{

/// Can only read from the start to the end, without seeking. The helper must outlive the device.
class FileContainerDevice
{
public:
    using char_type = char;
    using category = boost::iostreams::source_tag;

    explicit FileContainerDevice(SecureFileReadHelper& helper) : content(&helper) {}

    std::streamsize read(char* buffer, std::streamsize length)
    {
        const auto count = std::min(static_cast<std::uint64_t>(length), content->GetSize() - position);
        if (count == 0)
            return -1;
        content->ReadAt(position, buffer, count);
        position += count;
        return static_cast<std::streamsize>(count);
    }

private:
    SecureFileReadHelper* content;
    std::uint64_t position = 0;
};

} // namespace securefilesystem::container
