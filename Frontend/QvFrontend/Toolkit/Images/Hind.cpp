#include "QvFrontend/Toolkit/Images/Hind.h"

#include "QvFrontend/Toolkit/Images/TypefaceWithFallback.h"

#include <BinaryData.h>

namespace Sampler
{

namespace
{

juce::Typeface::Ptr load(const char* data, int size)
{
    return new TypefaceWithFallback({data, static_cast<std::size_t>(size)});
}

} // namespace

JUCE_IMPLEMENT_SINGLETON(Hind)

Hind::Hind()
    : regular(load(BinaryData::Hind_400Regular_ttf, BinaryData::Hind_400Regular_ttfSize)),
      bold(load(BinaryData::Hind_700Bold_ttf, BinaryData::Hind_700Bold_ttfSize)),
      light(load(BinaryData::Hind_300Light_ttf, BinaryData::Hind_300Light_ttfSize))
{
}

Hind::~Hind()
{
    clearSingletonInstance();
}

} // namespace Sampler
