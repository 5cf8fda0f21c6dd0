#include "QvFrontend/Library/QvLibraryView.h"

namespace Sampler
{

QvLibraryView::QvLibraryView()
{
    addAndMakeVisible(keyboard);
}

void QvLibraryView::resized()
{
    keyboard.setBounds(getLocalBounds().removeFromBottom(117));
}

} // namespace Sampler
