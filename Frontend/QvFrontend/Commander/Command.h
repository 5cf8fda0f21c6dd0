// The base of everything that can be typed at a console.

#pragma once

#include <ostream>
#include <string>
#include <vector>

namespace Sampler
{

class QvCommander;

/// Message thread. A command has no status: it answers, also a failure, with whole lines.
class Command
{
public:
    /// The words after the command's name. Two blanks in a row make an empty one.
    using Arguments = std::vector<std::string>;

    virtual ~Command() = default;

    /// The name comes as it was typed.
    virtual void execute(const std::string& name, const Arguments& arguments, std::ostream& out) = 0;
    virtual void help(const std::string& name, const Arguments& arguments, std::ostream& out) = 0;
};

/// A command that belongs to one interpreter, and whose help is a fixed text.
class ConsoleCommand : public Command
{
public:
    void help(const std::string&, const Arguments&, std::ostream& out) override { out << helpText << std::endl; }

protected:
    /// The text is a literal.
    ConsoleCommand(QvCommander& owner, const char* text) : commander(owner), helpText(text) {}

    QvCommander& commander;

private:
    const char* const helpText;
};

} // namespace Sampler
