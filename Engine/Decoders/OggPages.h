// Recognises FLAC streams in Ogg files, and finds their length. Ogg files are divided into pages. These functions only
// read the first page and the last one.

#pragma once

#include "Decoders/DecoderInput.h"

namespace Sampler
{

/// Returns true if a FLAC stream begins in the first page.
bool startsLikeOggFlac(const DecoderInput& input);

/// Returns the length in frames, which is stored in the last page. Returns 0 if it's missing.
std::uint64_t findLengthInOgg(const DecoderInput& input);

} // namespace Sampler
