// Reads PNG and JPEG pictures from files or the network. Don't use JUCE's own loaders for these pictures, because they
// can crash if a picture is damaged.

#pragma once

#include <juce_graphics/juce_graphics.h>

#include <string_view>

namespace Sampler
{

/// Returns null if the data isn't a PNG or JPEG picture, if it is damaged, or if the picture has more than 64 million
/// pixels. Thread-safe.
juce::Image decodePicture(std::string_view bytes);

/// Loads a picture from a file, or from JUCE's image cache if the file hasn't changed. Returns null if the picture
/// can't be decoded, and in these cases:
/// - The path isn't absolute, or it leads into an archive.
/// - The path doesn't lead to a normal file, or the file can't be read.
/// - The file is larger than 50 MB.
/// - The drive doesn't respond.
juce::Image loadPicture(const juce::String& path);

} // namespace Sampler
