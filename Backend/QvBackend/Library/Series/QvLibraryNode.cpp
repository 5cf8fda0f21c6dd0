#include "QvBackend/Library/Series/QvLibraryNode.h"

namespace Sampler
{

QvLibraryNode::QvLibraryNode(juce::UndoManager& libraryUndoManager, ParentLink parentLink, float initialProgress)
    : Undoable(libraryUndoManager),
      QvModelBubblingNode(nullptr),
      QvLibraryInstallationState(initialProgress),
      weakParent(std::move(parentLink))
{
}

void QvLibraryNode::onLibraryContentChanged()
{
    raiseOnParent(&QvModelBubblingNode::onLibraryContentChanged);
}

void QvLibraryNode::onLibraryInstallationStatusChanged()
{
    raiseOnParent(&QvModelBubblingNode::onLibraryInstallationStatusChanged);
}

void QvLibraryNode::onLibraryInstallationProgressChanged()
{
    raiseOnParent(&QvModelBubblingNode::onLibraryInstallationProgressChanged);
}

void QvLibraryNode::raiseOnParent(void (QvModelBubblingNode::*event)()) const
{
    if (const auto node = weakParent.lock())
        std::invoke(event, *node);
}

} // namespace Sampler
