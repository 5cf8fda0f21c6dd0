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
    void (QvSamplerModel::*run)(const std::string& path);
};

/// A load reports its failures to the message console, and so answers nothing.
constexpr Subcommand subcommands[] = {
    {"save", &QvSamplerModel::saveToFile},
    {"load", &QvSamplerModel::loadFromFile},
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
    // Two blanks before the name make an empty word, which must not be saved as ".qvs".
    if (arguments.size() < 2 || arguments[1].empty())
        return writeLine(out, "file ", subcommand->word, " expects a filename.");
    runWithErrorGuard(out, [&] { (commander.getModel().*subcommand->run)(toAbsolutePath(arguments[1])); });
}

} // namespace Sampler
