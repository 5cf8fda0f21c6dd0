// Opens the "Settings" dialog of a collection on the library page. With it, the user can remove the collection from the
// library or delete its files.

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

/// The user may already have removed the collection in another editor. In this case, the buttons "Remove From Library"
/// and "Yes, Delete" only close the dialog.
class CollectionOptionsController : public Controller
{
public:
    /// Both arguments must outlive the controller.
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
