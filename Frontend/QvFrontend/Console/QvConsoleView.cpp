#include "QvFrontend/Console/QvConsoleView.h"

namespace Sampler
{

QvConsoleView::QvConsoleView() : Component("Console View") {}

} // namespace Sampler
