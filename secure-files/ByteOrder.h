// Integers with a fixed byte order, as they are stored in files.
#pragma once

#include <boost/endian/arithmetic.hpp>

namespace securefilesystem
{

// These types need no alignment. So a structure of them has no padding, and can be read and written as a whole.
using Big16 = boost::endian::big_uint16_t;
using Big32 = boost::endian::big_uint32_t;
using Big64 = boost::endian::big_uint64_t;
using Little64 = boost::endian::little_uint64_t;

} // namespace securefilesystem
