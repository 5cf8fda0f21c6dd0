// Standard folders of the operating system.

#pragma once

namespace juce
{
class File;
}

namespace Sampler::Files
{

/// Returns the folder in which all programs store their data for this user. To find the player's own files, use
/// `QvBackendFileManager`.
juce::File getLocalAppDataDirectory();

} // namespace Sampler::Files
