#include "QvFrontend/Shop/QvShopView.h"

namespace Sampler
{

QvShopView::QvShopView() : Component("Shop") {}

} // namespace Sampler
