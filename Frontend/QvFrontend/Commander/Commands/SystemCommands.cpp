#include "QvFrontend/Commander/Commands/SystemCommands.h"

#include "QvFrontend/Commander/Commands/CommandSupport.h"
#include "QvFrontend/Commander/QvCommander.h"

namespace Sampler
{
namespace
{

struct HelpCommand : ConsoleCommand
{
    explicit HelpCommand(QvCommander& owner) : ConsoleCommand(owner, "Syntax: HELP [command [args]]") {}

    void execute(const std::string&, const Arguments& arguments, std::ostream& out) override
    {
        if (!arguments.empty())
            return commander.helpDispatch(arguments[0], {arguments.begin() + 1, arguments.end()}, out);

        writeLine(out, "Help with what?\nTry HELP [command [args]]\n\nThe following commands are available:");
        for (const auto& name : commander.listAvailableCommands())
            writeLine(out, "    ", name);
        writeLine(out, "");
    }
};

struct CDCommand : ConsoleCommand
{
    explicit CDCommand(QvCommander& owner) : ConsoleCommand(owner, "Syntax: CD [path]") {}

    void execute(const std::string&, const Arguments& arguments, std::ostream& out) override
    {
        if (arguments.empty())
            writeLine(out, commander.getCurrentPath().str());
        else
            commander.navigateTo(arguments[0]);
    }
};

struct LSCommand : ConsoleCommand
{
    explicit LSCommand(QvCommander& owner) : ConsoleCommand(owner, "Syntax: LS [path]") {}

    void execute(const std::string&, const Arguments& arguments, std::ostream& out) override
    {
        if (!arguments.empty() && commander.locateComponent(arguments[0]) == nullptr)
            return writeLine(out, "No such component: \"", arguments[0], "\".");

        // Use "." for the current path. If the path were empty, `path + '/' + name` below would start at the root.
        const std::string path = arguments.empty() || arguments[0].empty() ? "." : arguments[0];
        for (const auto& name : commander.listChildComponents(path))
            writeLine(out, name.empty() ? "<UNKNOWN>" : name, ' ', commander.getComponentType(path + '/' + name), '.');
    }
};

} // namespace

void registerSystemCommands(QvCommander& commander)
{
    commander.registerCommand("HELP", std::make_shared<HelpCommand>(commander));
    commander.registerCommand("CD", std::make_shared<CDCommand>(commander));
    commander.registerCommand("LS", std::make_shared<LSCommand>(commander));
}

} // namespace Sampler
