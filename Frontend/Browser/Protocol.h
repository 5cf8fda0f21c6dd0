// The messages between the player and `vesk-browser`, the program that shows the pages of the web shop. Each message is
// a line with a JSON object. The "type" in this object is the `name` of the message.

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

// Commands from the player to `vesk-browser`

struct Load
{
    static constexpr auto name = "load";
    std::string address;
    /// The fields of a POST request, such as "a=1&b=2". If this is empty, the page is loaded normally. Don't encode
    /// special characters, because `vesk-browser` does this. A value can't contain "&".
    std::string form{};
    /// If the server redirects the request, the form is only sent on to the servers of these addresses, and to the
    /// server of `address`.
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
    /// The areas in which the editor shows something in front of the page.
    std::vector<Area> holes{};

    bool operator==(const Place&) const = default;
};

struct ReleaseKeyboard
{
    static constexpr auto name = "releaseKeyboard";
};

using Command = std::variant<Load, RunScript, Place, ReleaseKeyboard>;

// Events from `vesk-browser` to the player

struct Ready
{
    static constexpr auto name = "ready";
};

/// The page has tried to open a "vesk://" address or a new window. `vesk-browser` never opens them itself.
struct Link
{
    static constexpr auto name = "link";
    std::string address;
    /// The address of the page that contains the link.
    std::string page;
    /// True if the page has opened the link because of a mouse click. If one click opens several links, this is true
    /// only for the first one.
    bool isClick = false;
};

/// The view now shows the requested page instead of the previous one. Also sent if the requested page can't be loaded,
/// and the view shows an error page instead.
struct Arrived
{
    static constexpr auto name = "arrived";
};

/// The page has finished loading. Also sent after an error.
struct Finished
{
    static constexpr auto name = "finished";
    std::string address;
};

/// The command Place has been carried out. The editor can now draw the areas that the browser's window no longer
/// covers.
struct Placed
{
    static constexpr auto name = "placed";
};

using Event = std::variant<Ready, Link, Arrived, Finished, Placed>;

/// The returned line ends with a line break.
std::string toLine(const Command& command);
std::string toLine(const Event& event);

/// These functions return std::nullopt if the line isn't a valid message.
std::optional<Command> parseCommand(const std::string& line);
std::optional<Event> parseEvent(const std::string& line);

/// Removes the first line from `received`, and returns it without the line break. Returns std::nullopt if the line
/// isn't complete yet.
std::optional<std::string> takeLine(std::string& received);

} // namespace browser
