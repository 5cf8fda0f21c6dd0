// The base classes of all commands that users can type in the command window or send over TCP.

#pragma once

#include <ostream>
#include <string>
#include <vector>

namespace Sampler
{

class QvCommander;

/// Commands run on the message thread. They don't return an error code. If a command fails, its answer contains an
/// error message. Answers always consist of whole lines.
class Command
{
public:
    /// The words after the command's name. If there are two spaces in a row, the list contains an empty word.
    using Arguments = std::vector<std::string>;

    virtual ~Command() = default;

    /// `name` is the command's name as the user has typed it, for example in capital letters.
    virtual void execute(const std::string& name, const Arguments& arguments, std::ostream& out) = 0;
    virtual void help(const std::string& name, const Arguments& arguments, std::ostream& out) = 0;
};

/// The base class of commands with a fixed help text.
class ConsoleCommand : public Command
{
public:
    void help(const std::string&, const Arguments&, std::ostream& out) override { out << helpText << std::endl; }

protected:
    /// `text` must be a string literal, because only the pointer is stored.
    ConsoleCommand(QvCommander& owner, const char* text) : commander(owner), helpText(text) {}

    QvCommander& commander;

private:
    const char* const helpText;
};

} // namespace Sampler
