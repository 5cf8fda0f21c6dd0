// Opens the options of a collection over the library page, and removes or deletes the collection.

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/Library/CollectionDeletion.h"
#include "QvFrontend/Library/QvDialogWindowOptionsComponent.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"

namespace Sampler
{

class QvLibraryCollectionModel;
class QvLibraryView;
class QvSamplerModel;

/// Another editor may remove the collection while the dialog is open: its buttons then only close it.
class CollectionOptionsController : public Controller
{
public:
    /// Both outlive the controller.
    CollectionOptionsController(QvLibraryView& libraryView, QvSamplerModel& samplerModel);

    void open(const std::weak_ptr<QvLibraryCollectionModel>& chosen);

private:
    enum class Files
    {
        kept,
        deleted
    };

    void launchWindow(bool unfolded);
    void removeCollection(Files files);

    QvLibraryView& view;
    QvSamplerModel& sampler;
    std::weak_ptr<QvLibraryCollectionModel> collection;
    QvDialogWindowOptionsComponent dialog;
    std::unique_ptr<QvDialogWindow> window;
    std::unique_ptr<CollectionDeletion> deletion;
};

} // namespace Sampler
