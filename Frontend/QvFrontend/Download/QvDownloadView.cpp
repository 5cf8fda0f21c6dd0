#include "QvFrontend/Download/QvDownloadView.h"

namespace Sampler
{

QvDownloadView::QvDownloadView() = default;

} // namespace Sampler
