#include "QvFrontend/Options/Directories/QvOptionsDirectoriesComponent.h"
#include "QvFrontend/Options/NoteEdit/QvDraggableNoteEdit.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

void addDirectories(Sheet& sheet, const juce::String& caption, const juce::StringArray& paths)
{
    auto& list = sheet.keep<QvOptionsDirectoriesComponent>();
    for (const auto& path : paths)
        list.addDirectory(path, false);
    sheet.place(list, caption, 295, list.getHeight());
}

void fill(Sheet& sheet)
{
    const juce::StringArray paths{"/media/Samples", "/media/second disk/sample libraries/orchestra/Strings"};
    sheet.section("QvOptionsDirectoriesComponent");
    addDirectories(sheet, "two folders", paths);
    addDirectories(sheet, "the last can't be deleted", {paths[0]});

    sheet.section("Its dialogs");
    constexpr int width = DirectoryDialog::width, height = DirectoryDialog::height;
    sheet.add<AddLibraryComponent>("AddLibraryComponent", width, height);
    sheet.add<DeleteConfirmationComponent>("DeleteConfirmationComponent", width, height).initialise(1, {paths[0]});

    sheet.section("QvDraggableNoteEdit");
    auto& value = sheet.keep<ModelValue<unsigned int>>(ProcessorOwner(nullptr));
    value.directAccess = true;
    value.storage = &sheet.keep<unsigned int>(60u);
    sheet.add<QvDraggableNoteEdit>("note 60", 60, 20).setValue(&value);
}

const SheetEntry entry("settings", fill);

} // namespace
} // namespace Sampler::gallery
