#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Files/MicPosition/MicPositionSearch.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/Commands/CustomCommands/CustomCommands.h"
#include "QvFrontend/Commander/QvCommander.h"

namespace Sampler
{
namespace
{

void importFiles(QvCommander& commander, const std::vector<std::string>& paths, bool areNamed, std::ostream& out)
{
    const auto answer = [&](const std::string& path, bool isValid)
    {
        if (areNamed)
            writeLine(out, "Importing ", path);
        if (!isValid)
            writeLine(out, "Invalid microphone position file.");
    };
    runWithExceptionLine(out, [&] { commander.getModel().getLibraryModel().importMicPositionFiles(paths, answer); });
    // Behind the library's file.
    commander.answerAfter(DiskWriter::add("import", [] {}));
}

} // namespace

ImportCommand::ImportCommand(QvCommander& owner) : ConsoleCommand(owner, "Syntax: import [path_to_mic_position-file]")
{
}

void ImportCommand::execute(const std::string&, const Arguments& arguments, std::ostream& out)
{
    if (arguments.empty())
        return writeLine(out, "Please specify a microphone position file to import.");
    // It names nothing, and must not stand for the working directory.
    if (arguments[0].empty())
        return;

    const auto path = toAbsolutePath(arguments[0]);
    if (juce::File(path).existsAsFile())
        return importFiles(commander, {path}, false, out);
    const auto search = std::make_shared<MicPositionSearch>(path, std::vector<std::string>{"qvmf"});
    commander.answerAfter([search] { return search->isDone(); }, [this, search](std::ostream& rest)
                          { importFiles(commander, search->getPaths(), true, rest); });
}

} // namespace Sampler
