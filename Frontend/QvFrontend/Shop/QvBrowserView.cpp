#include "QvFrontend/Shop/QvBrowserView.h"

namespace Sampler
{

QvBrowserView::QvBrowserView() = default;

} // namespace Sampler
