// Whole numbers as the file formats store them.
#pragma once

#include <boost/endian/arithmetic.hpp>

namespace securefilesystem
{

// These have no alignment, so a structure of them has no padding and is read and written as it stands.
using Big16 = boost::endian::big_uint16_t;
using Big32 = boost::endian::big_uint32_t;
using Big64 = boost::endian::big_uint64_t;
using Little64 = boost::endian::little_uint64_t;

} // namespace securefilesystem
