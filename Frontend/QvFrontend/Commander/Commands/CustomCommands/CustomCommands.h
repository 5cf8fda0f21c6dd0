// The commands that drive the player. They keep nothing between two lines. docs/commands.md describes them.

#pragma once

#include "QvFrontend/Commander/Command.h"

namespace Sampler
{

void registerCustomCommands(QvCommander& commander);

/// Prints the product's version.
struct VersionCommand : ConsoleCommand
{
    explicit VersionCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Enters microphone-position files into the library.
struct ImportCommand : ConsoleCommand
{
    explicit ImportCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Lists and loads instruments, and sets their MIDI channels.
struct InstrumentCommand : ConsoleCommand
{
    explicit InstrumentCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Lists and switches the MIDI inputs of the stand-alone application.
struct DeviceCommand : ConsoleCommand
{
    explicit DeviceCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Lists, switches and mixes the microphone positions of a loaded instrument.
struct MicCommand : ConsoleCommand
{
    explicit MicCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Reads and sets how the instance streams and caches.
struct OptionsCommand : ConsoleCommand
{
    explicit OptionsCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Saves and loads projects.
struct FileCommand : ConsoleCommand
{
    explicit FileCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

} // namespace Sampler
