#include "QvFrontend/HeaderBar/QvHeaderBarView.h"

namespace Sampler
{

QvHeaderBarView::QvHeaderBarView() : Component("HeaderBar") {}

} // namespace Sampler
