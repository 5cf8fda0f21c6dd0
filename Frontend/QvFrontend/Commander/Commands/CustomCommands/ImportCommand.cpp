#include "Backend/Utilities/DiskWriter.h"
#include "Drives.h"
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

void importFound(const MicPositionSearch& search, const std::string& place, QvLibraryModel& library, std::ostream& out)
{
    for (const auto& folder : search.getMissingFolders())
        writeLine(out, folder, ": ", driveProblem);
    const auto answer = [&](const std::string& path, bool isValid)
    {
        if (path != place)
            writeLine(out, "Importing ", path);
        if (!isValid)
            writeLine(out, "Invalid microphone position file.");
    };
    runWithExceptionLine(out, [&] { library.importMicPositionFiles(search.getPaths(), answer); });
}

} // namespace

ImportCommand::ImportCommand(QvCommander& owner) : ConsoleCommand(owner, "Syntax: import [path_to_mic_position-file]")
{
}

void ImportCommand::execute(const std::string&, const Arguments& arguments, std::ostream& out)
{
    if (arguments.empty())
        return writeLine(out, "Please specify a microphone position file to import.");
    // Ignore an empty path. Otherwise, toAbsolutePath() would return the working directory, and everything in it would
    // be imported.
    if (arguments[0].empty())
        return;

    const auto place = toAbsolutePath(arguments[0]);
    const auto search = std::make_shared<MicPositionSearch>(place, std::vector<std::string>{"qvmf"});
    const auto goOn = [this, search, place](std::ostream& rest)
    {
        importFound(*search, place, commander.getModel().getLibraryModel(), rest);
        // The import has just queued a job that saves the library. Add an empty job behind it, so that the answer is
        // complete only when the library has been saved.
        commander.answerAfter(DiskWriter::add("import", [] {}));
    };
    commander.answerAfter([search] { return search->isDone(); }, goOn);
}

} // namespace Sampler
