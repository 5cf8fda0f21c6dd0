// Folders that the platform defines.

#pragma once

namespace juce
{
class File;
}

namespace Sampler::Files
{

/// Where the platform keeps the user's application data. The player's own files are found through its file manager.
juce::File getLocalAppDataDirectory();

} // namespace Sampler::Files
