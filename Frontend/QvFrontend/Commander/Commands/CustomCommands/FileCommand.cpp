#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/Commands/CustomCommands/CustomCommands.h"
#include "QvFrontend/Commander/QvCommander.h"

namespace Sampler
{
namespace
{

struct Subcommand
{
    std::string_view word;
    void (*run)(QvCommander& commander, const std::string& path);
};

void save(QvCommander& commander, const std::string& path)
{
    commander.answerAfter(commander.getModel().saveToFile(path));
}

/// Doesn't write an answer, even if loading fails. Errors are reported in the player's list of messages instead.
void load(QvCommander& commander, const std::string& path)
{
    commander.getModel().loadFromFile(path);
}

constexpr Subcommand subcommands[] = {
    {"save", save},
    {"load", load},
};

} // namespace

FileCommand::FileCommand(QvCommander& owner)
    : ConsoleCommand(
          owner, "The file command allows you to load and save project files. file save filename file load filename.")
{
}

void FileCommand::execute(const std::string&, const Arguments& arguments, std::ostream& out)
{
    if (arguments.empty())
        return writeLine(out, "Expected subcommand.");
    const auto* subcommand = findRow(subcommands, arguments[0]);
    if (subcommand == nullptr)
        return;
    // If the user types two spaces before the file name, this argument is empty. Without this check, the project would
    // be saved as ".qvs".
    if (arguments.size() < 2 || arguments[1].empty())
        return writeLine(out, "file ", subcommand->word, " expects a filename.");
    runWithErrorGuard(out, [&] { subcommand->run(commander, toAbsolutePath(arguments[1])); });
}

} // namespace Sampler
