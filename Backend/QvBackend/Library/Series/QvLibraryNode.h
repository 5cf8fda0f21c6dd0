// The base class of series, collections, instruments and microphone positions in the library.

#pragma once

#include "Backend/Model/Model.h"
#include "Backend/Model/Property.h"
#include "Backend/Model/Undoable.h"
#include "QvBackend/Library/Series/QvLibraryInstallationState.h"
#include "QvBackend/ModelTree/QvModelBubblingNode.h"

#include <memory>
#include <string>

namespace Sampler
{

/// Nodes are created by their parents, and must be owned by a `std::shared_ptr`. Any thread may read a node and its
/// lists, but two threads must not change a list at the same time.
///
/// A node may exist longer than its parent, so it only has a weak pointer to the parent. It doesn't pass the parent to
/// its base class QvModelBubblingNode, which would store a plain pointer. If the parent no longer exists, events aren't
/// passed on.
class QvLibraryNode : public Model, public Undoable, public QvModelBubblingNode, public QvLibraryInstallationState
{
public:
    using ParentLink = std::weak_ptr<QvModelBubblingNode>;

    Property<std::string> id;
    Property<std::string> title;

    ListenerCollectionTrigger<> installationStatusChanged;

    void onLibraryContentChanged() override;
    void onLibraryInstallationStatusChanged() override;
    void onLibraryInstallationProgressChanged() override;

protected:
    QvLibraryNode(juce::UndoManager& libraryUndoManager, ParentLink parentLink, float initialProgress);

    /// Calculates the status from the children, and then informs the parent, even if the status hasn't changed.
    template <typename Child>
    void passStatusUp(const ElementList<Child>& children)
    {
        if (rollUpStatus(children))
            installationStatusChanged.notify();
        QvLibraryNode::onLibraryInstallationStatusChanged();
    }

private:
    void raiseOnParent(void (QvModelBubblingNode::*event)()) const;

    const ParentLink weakParent;
};

} // namespace Sampler
