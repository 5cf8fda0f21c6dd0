#include "QvFrontend/Performance/QvPerformanceView.h"

namespace Sampler
{

QvPerformanceView::QvPerformanceView() = default;

} // namespace Sampler
