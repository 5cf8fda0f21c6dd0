// What the player and `vesk-browser` say to each other: one JSON object a line, whose "type" is a message's `name`.

#pragma once

#include <array>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace browser
{

/// Left, top, width and height, in physical pixels of the editor's window.
using Area = std::array<int, 4>;

// The player's commands.

struct Load
{
    static constexpr auto name = "load";
    std::string address;
    /// "a=1&b=2", not escaped. With it the request is a POST.
    std::string form{};
    /// A redirect may take the form along to the origins of these, and to that of `address`.
    std::vector<std::string> approvedAddresses{};
};

struct RunScript
{
    static constexpr auto name = "runScript";
    std::string text;
};

struct Place
{
    static constexpr auto name = "place";
    bool isVisible = false;
    Area bounds{};
    double zoom = 1;
    /// Where the editor has something in front of the page.
    std::vector<Area> holes{};

    bool operator==(const Place&) const = default;
};

struct ReleaseKeyboard
{
    static constexpr auto name = "releaseKeyboard";
};

using Command = std::variant<Load, RunScript, Place, ReleaseKeyboard>;

// The program's events.

struct Ready
{
    static constexpr auto name = "ready";
};

/// A "vesk://" address or a new window, which has been refused.
struct Link
{
    static constexpr auto name = "link";
    std::string address;
    /// The address of the page that asked.
    std::string page;
    /// Whether the user has clicked for it. One click counts for one link.
    bool isClick = false;
};

/// The page that was asked for, or the reason why it can't be loaded, takes the place of the last one.
struct Arrived
{
    static constexpr auto name = "arrived";
};

/// Also after a load that failed.
struct Finished
{
    static constexpr auto name = "finished";
    std::string address;
};

/// The window has moved, and the editor can draw what it has uncovered.
struct Placed
{
    static constexpr auto name = "placed";
};

using Event = std::variant<Ready, Link, Arrived, Finished, Placed>;

/// With the line's end.
std::string toLine(const Command& command);
std::string toLine(const Event& event);

/// Nothing for a line that isn't understood.
std::optional<Command> parseCommand(const std::string& line);
std::optional<Event> parseEvent(const std::string& line);

/// Takes the first line out of what has been received, if it is whole.
std::optional<std::string> takeLine(std::string& received);

} // namespace browser
