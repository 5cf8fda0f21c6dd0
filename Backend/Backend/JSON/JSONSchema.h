// Rules for the structure of a JSON document. Define them like this, and pass them to `JSONData::validateSchema`:
//
//     using namespace JSONSchema;
//     constexpr JSONRule itemRules[] = {text("id", MANDATORY), integer("sortIndex")};
//     constexpr JSONRule rootRules[] = {boolean("enabled"), array("items", itemRules, MANDATORY)};

#pragma once

#include <cstddef>
#include <span>

namespace Sampler
{

class JSONData;
class JSONNode;

struct JSONRule
{
    enum class Kind
    {
        NON_EMPTY_STRING,
        INTEGER,
        NUMBER,
        BOOLEAN,
        VERSION_NUMBER,
        NODE,
        ARRAY,
        CUSTOM
    };

    enum class Presence
    {
        OPTIONAL,
        MANDATORY,
        /// For arrays: if the array is missing, logs an error and throws `InvalidJSONPathError`, which ends the
        /// validation.
        ESSENTIAL
    };

    /// A function that checks something for which there is no other kind of rule. If `node` has errors, the function
    /// passes them to `document.logValidationError()` and returns false.
    using Check = bool (*)(JSONData& document, const JSONNode& node);

    Kind kind;
    const char* path = "";
    Presence presence = Presence::OPTIONAL;
    /// The rules for the members of an object, or for each item of an array.
    const JSONRule* children = nullptr;
    std::size_t childCount = 0;
    Check check = nullptr;
};

using JSONRules = std::span<const JSONRule>;

namespace JSONSchema
{

using enum JSONRule::Presence;

constexpr JSONRule text(const char* path, JSONRule::Presence presence = OPTIONAL)
{
    return {JSONRule::Kind::NON_EMPTY_STRING, path, presence};
}

constexpr JSONRule integer(const char* path, JSONRule::Presence presence = OPTIONAL)
{
    return {JSONRule::Kind::INTEGER, path, presence};
}

constexpr JSONRule number(const char* path, JSONRule::Presence presence = OPTIONAL)
{
    return {JSONRule::Kind::NUMBER, path, presence};
}

constexpr JSONRule boolean(const char* path, JSONRule::Presence presence = OPTIONAL)
{
    return {JSONRule::Kind::BOOLEAN, path, presence};
}

constexpr JSONRule version(const char* path, JSONRule::Presence presence = OPTIONAL)
{
    return {JSONRule::Kind::VERSION_NUMBER, path, presence};
}

/// The rules for the members are only checked if the node exists. Their paths begin at the node.
constexpr JSONRule node(const char* path, JSONRules members, JSONRule::Presence presence = OPTIONAL)
{
    return {JSONRule::Kind::NODE, path, presence, members.data(), members.size()};
}

constexpr JSONRule array(const char* path, JSONRules eachItem, JSONRule::Presence presence = OPTIONAL)
{
    return {JSONRule::Kind::ARRAY, path, presence, eachItem.data(), eachItem.size()};
}

constexpr JSONRule custom(JSONRule::Check check)
{
    return {.kind = JSONRule::Kind::CUSTOM, .check = check};
}

} // namespace JSONSchema
} // namespace Sampler
