#include "QvFrontend/ArticulationMap/QvArticulationMapView.h"

namespace Sampler
{

QvArticulationMapView::QvArticulationMapView() : Component("ArticulationList") {}

} // namespace Sampler
