// What a JSON document must look like, written as tables that `JSONData::validateSchema` runs:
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
        /// For arrays: a missing one is recorded, and then ends the validation with `InvalidJSONPathError`.
        ESSENTIAL
    };

    /// Examines the node that its table describes, logs what is wrong in the document and returns whether all is well.
    using Check = bool (*)(JSONData& document, const JSONNode& node);

    Kind kind;
    const char* path = "";
    Presence presence = Presence::OPTIONAL;
    /// The table for the members of a node, or for each item of an array.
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

/// The paths of the members are relative to the node; they are examined only when it exists.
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
