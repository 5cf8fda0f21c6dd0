#include "QvFrontend/Mixer/QvMixerView.h"

namespace Sampler
{

QvMixerView::QvMixerView() : Component("Mixer") {}

} // namespace Sampler
