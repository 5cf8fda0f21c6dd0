#include "QvFrontend/Toolkit/Look/DefaultLook.h"

namespace Sampler
{

DefaultLook::Installed::Installed()
{
    // No face is looked up by this name. Setting it makes JUCE forget the faces that it has found so far.
    setDefaultSansSerifTypefaceName("BrenmoorSampler");
    setDefaultLookAndFeel(this);
}

DefaultLook::Installed::~Installed()
{
    setDefaultLookAndFeel(nullptr);
}

} // namespace Sampler
