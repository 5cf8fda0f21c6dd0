// What series, collections, instruments and mic positions of the library have in common.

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

/// Always a shared object, created by its parent. Any thread may read it and walk its lists; a list is changed by one
/// thread at a time. Whoever holds a node may keep it after its parent has gone: its events then end with it. For that
/// the link to the parent is a weak pointer, and the bubbling node is given none.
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

    /// One step of the status roll-up. The parent hears of it whether or not anything changed here.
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
