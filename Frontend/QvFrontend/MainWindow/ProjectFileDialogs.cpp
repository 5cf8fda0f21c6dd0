#include "QvFrontend/MainWindow/ProjectFileDialogs.h"

#include "Drives.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Toolkit/Dialogs/LosingWork.h"

namespace Sampler
{
namespace
{

/// New projects get the extension ".qvsave" here. The command `file save` uses ".qvs" instead.
constexpr auto extension = ".qvsave", extensions = ".qvsave;.qvs", patterns = "*.qvsave;*.qvs";

/// Returns the file of the current project. For a new project, returns a default name in the user's documents. The file
/// dialogs open the folder of this file, and the *Save* dialog suggests its name.
juce::File getProject(const QvSamplerModel& model)
{
    if (const auto last = model.projectFile.get(); !last.empty())
        return juce::File(last);
    const auto documents = juce::File::getSpecialLocation(juce::File::userDocumentsDirectory);
    const auto home = juce::File::getSpecialLocation(juce::File::userHomeDirectory);
    return (documents.isDirectory() ? documents : home).getChildFile(juce::String("Untitled") + extension);
}

/// Returns a warning if a file with this name exists, or may exist on a drive that responds slowly. Otherwise returns
/// an empty string.
juce::String getOverwriteWarning(const juce::File& file)
{
    const auto name = " a file called: " + file.getFileName();
    if (!isDriveThereAtOnce(file.getFullPathName().toStdString()))
        return "The drive is responding slowly. There may already be" + name;
    return file.exists() ? "There's already" + name : juce::String();
}

} // namespace

ProjectFileDialogs::ProjectFileDialogs(juce::Component& samplerView, QvSamplerModel& samplerModel)
    : mainView(samplerView), model(samplerModel)
{
}

void ProjectFileDialogs::onOpenFileButton()
{
    const auto load = [this](const juce::File& file)
    {
        askBeforeLosingWork(asking, model, "Load", mainView,
                            [this, path = file.getFullPathName().toStdString()] { model.loadFromFile(path); });
    };
    asking =
        chooseFile({FileRequest::Kind::fileToOpen, "Open", getProject(model).getParentDirectory(), patterns}, load);
}

void ProjectFileDialogs::onSaveFileButton()
{
    asking = chooseFile({FileRequest::Kind::fileToSave, "Save", getProject(model), patterns},
                        [this](const juce::File& file) { onFileToSaveSelected(file); });
}

void ProjectFileDialogs::onFileToSaveSelected(const juce::File& confirmed)
{
    const auto file = confirmed.hasFileExtension(extensions)
                          ? confirmed
                          : confirmed.getSiblingFile(confirmed.getFileName() + extension);
    const auto path = file.getFullPathName().toStdString();
    // If the extension was added here, the file dialog hasn't asked whether to overwrite this file. It only knows the
    // name that the user typed.
    const auto warning = file == confirmed ? juce::String() : getOverwriteWarning(file);
    if (warning.isEmpty())
    {
        model.saveToFile(path);
        return;
    }
    asking = askQuestion({.title = "Overwrite?",
                          .message = warning + "\n\nAre you sure you want to overwrite it?",
                          .answers = {"Overwrite", "Cancel"},
                          .associatedComponent = &mainView},
                         [this, path](int answer)
                         {
                             if (answer == 1)
                                 model.saveToFile(path);
                         });
}

} // namespace Sampler
