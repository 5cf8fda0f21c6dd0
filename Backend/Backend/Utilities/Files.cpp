#include "Backend/Utilities/Files.h"

#include <juce_core/juce_core.h>

namespace Sampler::Files
{

juce::File getLocalAppDataDirectory()
{
    return juce::File::getSpecialLocation(juce::File::userApplicationDataDirectory);
}

} // namespace Sampler::Files
