// FLAC streams may come in the pages of an Ogg file.

#pragma once

#include "Decoders/DecoderInput.h"

namespace Sampler
{

/// Whether the input's first page begins a FLAC stream.
bool startsLikeOggFlac(const DecoderInput& input);

/// In frames, as the last page tells; 0 when it doesn't.
std::uint64_t findLengthInOgg(const DecoderInput& input);

} // namespace Sampler
