// The controller of the library page. It lists the installed collections, and imports new content.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/Keyboard/QvMidiKeyboardController.h"
#include "QvFrontend/Library/LibraryWatcher.h"
#include "QvFrontend/QvControllerBubblingNode.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class CollectionOptionsController;
class QvLibrarySeriesModel;
class QvLibraryView;
class QvLibraryViewThreadWithProgressWindow;

class QvLibraryController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    QvLibraryController(MasterController& masterController, juce::UndoManager& instanceUndoManager);
    ~QvLibraryController() override;

    /// All three arguments must outlive the controller.
    void bind(QvLibraryView& libraryView, QvLibraryModel& libraryModel, QvSamplerModel& samplerModel);

    /// Creates the content of the page again. Called after every change of the library. Open instrument lists stay
    /// open, and the page doesn't scroll.
    void updateView();

private:
    void addRow(QvLibrarySeriesModel& series);
    void bindBackend();
    void onBeforeInstrunmentRemoved(std::size_t index);
    void onReadonlyFlagSet();
    void onImportButton();
    void importFolder(const juce::File& folder);
    void scrollToInstrument(const std::string& id);

    QvMidiKeyboardController keyboardController;
    std::weak_ptr<QvInstrumentModel> keyboardInstrument;
    QvLibraryView* view = nullptr;
    QvLibraryModel* library = nullptr;
    QvSamplerModel* sampler = nullptr;
    std::vector<std::unique_ptr<QvLibrarySeriesController>> rows;
    std::unique_ptr<CollectionOptionsController> options;
    Asking folderChooser;
    std::unique_ptr<QvLibraryViewThreadWithProgressWindow> lastImport;
    LibraryWatcher watcher{[this] { updateView(); }};
};

} // namespace Sampler
