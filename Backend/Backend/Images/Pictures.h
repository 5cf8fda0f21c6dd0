// Reads PNG and JPEG pictures that come from outside. JUCE's own loaders must not see those: built against the system's
// libraries, they end the process at a damaged file.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <string_view>

namespace Sampler
{

/// Null for anything else, for a damaged picture, and for one of more than 64 million pixels. Any thread.
juce::Image decodePicture(std::string_view bytes);

/// The same through JUCE's image cache. Null too for a path that isn't absolute, for a file that can't be read or is
/// larger than 50 MB, for one inside an archive, for whatever isn't a file, and while its drive doesn't answer.
juce::Image loadPicture(const juce::String& path);

} // namespace Sampler
