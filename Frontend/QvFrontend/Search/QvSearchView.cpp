#include "QvFrontend/Search/QvSearchView.h"

namespace Sampler
{

QvSearchView::QvSearchView() = default;

} // namespace Sampler
