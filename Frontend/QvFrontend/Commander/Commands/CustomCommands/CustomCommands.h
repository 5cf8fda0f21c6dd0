// The commands that control the player. docs/commands.md describes how to use them.

#pragma once

#include "QvFrontend/Commander/Command.h"

namespace Sampler
{

void registerCustomCommands(QvCommander& commander);

struct VersionCommand : ConsoleCommand
{
    explicit VersionCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Adds the files of microphone positions to the library.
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

/// Lists the MIDI inputs of the stand-alone application, and switches them on and off.
struct DeviceCommand : ConsoleCommand
{
    explicit DeviceCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Lists the microphone positions of a loaded instrument, switches them on and off, and sets their volume and balance.
struct MicCommand : ConsoleCommand
{
    explicit MicCommand(QvCommander& owner);
    void execute(const std::string& name, const Arguments& arguments, std::ostream& out) override;
};

/// Prints and changes the settings for streaming and caching samples.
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
