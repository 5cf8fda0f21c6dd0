#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/Commands/CustomCommands/CustomCommands.h"
#include "QvFrontend/Commander/QvCommander.h"

namespace Sampler
{
namespace
{

std::vector<std::string> findMicPositionFiles(const juce::File& folder)
{
    std::vector<std::string> paths;
    for (const auto& entry : juce::RangedDirectoryIterator(folder, true, "*qvmf", juce::File::findFiles,
                                                           juce::File::FollowSymlinks::noCycles))
        paths.push_back(entry.getFile().getFullPathName().toStdString());
    std::ranges::sort(paths);
    return paths;
}

void importPath(QvLibraryModel& library, const std::string& path, std::ostream& out)
{
    // It names nothing, and must not stand for the working directory.
    if (path.empty())
        return;

    const juce::File place(toAbsolutePath(path));
    const bool isOneFile = place.existsAsFile();
    const auto answer = [&](const std::string& loadedPath, bool isValid)
    {
        if (!isOneFile)
            writeLine(out, "Importing ", loadedPath);
        if (!isValid)
            writeLine(out, "Invalid microphone position file.");
    };
    library.importMicPositionFiles(
        isOneFile ? std::vector{place.getFullPathName().toStdString()} : findMicPositionFiles(place), answer);
}

} // namespace

ImportCommand::ImportCommand(QvCommander& owner) : ConsoleCommand(owner, "Syntax: import [path_to_mic_position-file]")
{
}

void ImportCommand::execute(const std::string&, const Arguments& arguments, std::ostream& out)
{
    if (arguments.empty())
        return writeLine(out, "Please specify a microphone position file to import.");
    runWithExceptionLine(out, [&] { importPath(commander.getModel().getLibraryModel(), arguments[0], out); });
    // Behind the library's file.
    commander.answerAfter(DiskWriter::add("import", [] {}));
}

} // namespace Sampler
