#include "QvFrontend/ArticulationOptions/QvArticulationOptionsView.h"

namespace Sampler
{

QvArticulationOptionsView::QvArticulationOptionsView() : Component("ArticulationOptions") {}

} // namespace Sampler
