#include "QvFrontend/MainWindow/ProjectFileDialogs.h"

#include "QvBackend/Sampler/QvSamplerModel.h"

namespace Sampler
{
namespace
{

constexpr auto extension = ".qvsave";

} // namespace

ProjectFileDialogs::ProjectFileDialogs(juce::Component& samplerView, QvSamplerModel& samplerModel)
    : mainView(samplerView), model(samplerModel)
{
    if (!folder.isDirectory())
        folder = juce::File::getSpecialLocation(juce::File::userHomeDirectory);
}

void ProjectFileDialogs::onOpenFileButton()
{
    choose(FileRequest::Kind::fileToOpen, "Open", &ProjectFileDialogs::onFileToOpenSelected);
}

void ProjectFileDialogs::onSaveFileButton()
{
    choose(FileRequest::Kind::fileToSave, "Save", &ProjectFileDialogs::onFileToSaveSelected);
}

void ProjectFileDialogs::choose(FileRequest::Kind kind, const char* title,
                                void (ProjectFileDialogs::*onChosen)(const juce::File&))
{
    asking = chooseFile({kind, title, folder, juce::String("*") + extension},
                        [this, onChosen](const juce::File& file)
                        {
                            folder = file.getParentDirectory();
                            (this->*onChosen)(file);
                        });
}

void ProjectFileDialogs::onFileToOpenSelected(const juce::File& file)
{
    model.loadFromFile(file.getFullPathName().toStdString());
}

void ProjectFileDialogs::onFileToSaveSelected(const juce::File& confirmed)
{
    const auto file = confirmed.hasFileExtension(extension) ? confirmed : confirmed.withFileExtension(extension);
    const auto save = [this, file] { model.saveToFile(file.getFullPathName().toStdString()); };
    if (file == confirmed || !file.exists())
        return save();

    // The chooser has warned only about the name as it was typed.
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
