/*
 * Turns messages into lines of JSON and back. Writing visits the variant and adds the type's name
 * to the fields. Reading compares this name with each alternative and fills the one that matches.
 * takeLine() cuts received text into the lines that the parsers expect.
 */
#include "Protocol.h"

#include <nlohmann/json.hpp>

namespace browser
{

// Reading throws if one of these fields is missing, even if the struct has a default for it.
// read() then returns std::nullopt.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Load, address, form, approvedAddresses)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(RunScript, text)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Place, isVisible, bounds, zoom, holes)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Link, address, page, isClick)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(Finished, address)

namespace
{

using nlohmann::json;

template <typename Message>
std::string write(const Message& message)
{
    json object;
    if constexpr (!std::is_empty_v<Message>)
        object = message;
    // A message without fields is still null here, and this assignment makes it an object: Ready
    // becomes {"type":"ready"}.
    object["type"] = Message::name;
    // Line breaks inside strings are escaped, so the only real one ends the message. Without
    // `replace`, invalid UTF-8 would throw.
    return object.dump(-1, ' ', false, json::error_handler_t::replace) + '\n';
}

template <typename Message, typename Variant>
void readIfNamed(const json& object, std::optional<Variant>& result)
{
    if (object.at("type") != Message::name)
        return;
    if constexpr (std::is_empty_v<Message>)
        result = Message{};
    else
        result = object.get<Message>();
}

template <typename... Messages>
auto read(const std::string& line, std::type_identity<std::variant<Messages...>>)
{
    std::optional<std::variant<Messages...>> result;
    try
    {
        const auto object = json::parse(line);
        (readIfNamed<Messages>(object, result), ...);
    }
    catch (const json::exception&)
    {
    }
    return result;
}

} // namespace

std::string toLine(const Command& command)
{
    return std::visit([](const auto& message) { return write(message); }, command);
}

std::string toLine(const Event& event)
{
    return std::visit([](const auto& message) { return write(message); }, event);
}

std::optional<Command> parseCommand(const std::string& line)
{
    return read(line, std::type_identity<Command>());
}

std::optional<Event> parseEvent(const std::string& line)
{
    return read(line, std::type_identity<Event>());
}

std::optional<std::string> takeLine(std::string& received)
{
    const auto end = received.find('\n');
    if (end == std::string::npos)
        return std::nullopt;

    auto line = received.substr(0, end);
    // From "a\nb", this takes "a" and leaves "b", which stays until its line break arrives.
    received.erase(0, end + 1);
    return line;
}

} // namespace browser
