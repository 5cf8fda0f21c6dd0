// A list of content directories, with dialogs to add and remove them. No page uses this list at the moment.

#pragma once

#include "QvFrontend/Options/Directories/AddLibraryComponent.h"
#include "QvFrontend/Options/Directories/DeleteConfirmationComponent.h"
#include "QvFrontend/Toolkit/Values/ValueWidget.h"
#include "QvFrontend/Toolkit/Widgets/QvSingleLineButton.h"

namespace Sampler
{

class QvDialogWindow;

/// If the user adds or removes a directory, only the list in this widget changes. The list isn't saved, and no files
/// are moved or deleted. The user can't remove the last directory. The height of the widget depends on the number of
/// directories.
class QvOptionsDirectoriesComponent : public ValueWidget,
                                      private DeleteConfirmationComponent::Listener,
                                      private AddLibraryComponent::Listener
{
public:
    QvOptionsDirectoriesComponent();
    ~QvOptionsDirectoriesComponent() override;

    /// Adds the path, unless it is already in the list.
    void addDirectory(const juce::String& path, bool notify);
    /// These functions notify the listeners even if the directory isn't in the list.
    void removeDirectory(int index);
    void removeDirectory(const juce::String& path) { removeDirectory(directories.indexOf(path)); }
    const juce::StringArray& getAllDirectories() const { return directories; }

    void paint(juce::Graphics& g) override;
    void resized() override;

private:
    struct Row;

    int getLabelColumnWidth() const { return proportionOfWidth(0.7245f); }
    void showRows();
    void askToDelete(int index);
    void openDialog(juce::Component& content);
    void dismissDialog();

    void confirmation(DeleteConfirmationComponent*, bool confirmed, int index, const juce::String&, bool) override;
    void addLibrary(AddLibraryComponent*, bool confirmed, const juce::String& path) override;

    DeleteConfirmationComponent deleteDialog;
    AddLibraryComponent addDialog;
    juce::StringArray directories;
    juce::OwnedArray<Row> rows;
    QvSingleLineButton addButton{" + Add new Directory", false};
    std::unique_ptr<QvDialogWindow> dialogWindow;
};

} // namespace Sampler
