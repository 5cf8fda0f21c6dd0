#include "QvFrontend/MainWindow/ProjectFileDialogs.h"

#include "Drives.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Toolkit/Dialogs/LosingWork.h"

namespace Sampler
{
namespace
{

/// The command "file save" gives a name without an extension the second one.
constexpr auto extension = ".qvsave", extensions = ".qvsave;.qvs", patterns = "*.qvsave;*.qvs";

/// The choosers start in its folder, and *Save* proposes its name.
juce::File getProject(const QvSamplerModel& model)
{
    if (const auto last = model.projectFile.get(); !last.empty())
        return juce::File(last);
    const auto documents = juce::File::getSpecialLocation(juce::File::userDocumentsDirectory);
    const auto home = juce::File::getSpecialLocation(juce::File::userHomeDirectory);
    return (documents.isDirectory() ? documents : home).getChildFile(juce::String("Untitled") + extension);
}

} // namespace

ProjectFileDialogs::ProjectFileDialogs(juce::Component& samplerView, QvSamplerModel& samplerModel)
    : mainView(samplerView), model(samplerModel)
{
}

void ProjectFileDialogs::onOpenFileButton()
{
    askBeforeLosingWork(asking, model, "Load", mainView, [this] { openProject(); });
}

void ProjectFileDialogs::openProject()
{
    asking = chooseFile({FileRequest::Kind::fileToOpen, "Open", getProject(model).getParentDirectory(), patterns},
                        [this](const juce::File& file) { model.loadFromFile(file.getFullPathName().toStdString()); });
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
    const auto save = [this, file] { model.saveToFile(file.getFullPathName().toStdString()); };
    // The chooser has warned only about the name as it was typed.
    const auto askOrSave = [this, file, save](bool exists) { exists ? askToOverwrite(file, save) : save(); };
    const auto path = file.getFullPathName().toStdString();
    if (file == confirmed || isDriveThereAtOnce(path))
        return askOrSave(file != confirmed && file.exists());
    existence.start([path, file](const std::stop_token&) { return isDriveThere(path) && file.exists(); },
                    [askOrSave](std::future<bool> exists) { askOrSave(exists.get()); });
}

void ProjectFileDialogs::askToOverwrite(const juce::File& file, const std::function<void()>& save)
{
    asking = askQuestion({.title = "File already exists",
                          .message = "There's already a file called: " + file.getFileName() +
                                     "\n\nAre you sure you want to overwrite it?",
                          .answers = {"Overwrite", "Cancel"},
                          .associatedComponent = &mainView},
                         [save](int answer)
                         {
                             if (answer == 1)
                                 save();
                         });
}

} // namespace Sampler
