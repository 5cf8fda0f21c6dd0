/*
 * Parses text into a tree, swaps the tree into the document if the whole text is good, and then
 * lets validate() judge it. Validation walks tables of rules: validateSchema() hands each rule to
 * validateRule(), which checks a single field or returns to validateSchema() for the children of a
 * node or array. The checks append their messages to `validationErrors`, which loadData() empties
 * at the start of each load. Writing goes the other way, but the tree must pass checkFitsJSON()
 * before the first character reaches the stream.
 */
#include "Backend/JSON/JSONData.h"

#include "Backend/JSON/JSONText.h"
#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/FileDescriptor.h"

#include <boost/property_tree/json_parser.hpp>

#include <iostream>
#include <sstream>

namespace Sampler
{
namespace
{

// The parser is recursive. Without this limit, a file with thousands of opening brackets would overflow the stack.
constexpr int maxNestingDepth = 256;

// Counts brackets in a single pass without recursion, so it can run on text of any depth before
// the parser sees it. 256 open brackets are accepted; the 257th ends the loop and gives true.
bool isNestedTooDeeply(std::string_view text)
{
    // A negative depth means a closing bracket without a partner. The loop can stop there, because
    // the parser gives up at the same place and never reaches deeper brackets behind it.
    int depth = 0;
    bool inString = false;
    for (std::size_t i = 0; i < text.size() && depth >= 0 && depth <= maxNestingDepth; ++i)
    {
        const char character = text[i];
        if (character == '"')
            inString = !inString;
        else if (character == '\\')
            ++i;
        else if (!inString && (character == '[' || character == '{'))
            ++depth;
        else if (!inString && (character == ']' || character == '}'))
            --depth;
    }
    return depth > maxNestingDepth;
}

/// Also accepts bytes that aren't valid UTF-8. The path of a file may contain any bytes, and a single unusual path must
/// not make a whole library or project unreadable.
struct AnyBytes : boost::property_tree::json_parser::detail::utf8_utf8_encoding
{
    // Passes on one byte at a time instead of a whole UTF-8 sequence, so a cut-off sequence can't
    // swallow the closing quote of a string.
    void transcode_codepoint(auto& position, auto /*end*/, auto keep, auto refuse) const
    {
        // Without the cast, bytes from 0x80 up would be negative where `char` is signed: 0xE9
        // would be -23 and be refused as a control character.
        if (static_cast<unsigned char>(*position) < ' ')
            refuse();
        keep(*position++);
    }

    // Applies the same check as transcode_codepoint(), so a byte is judged alike whether it is
    // kept or skipped.
    void skip_codepoint(auto& position, auto end, auto refuse) const
    {
        const auto drop = [](char) {};
        transcode_codepoint(position, end, drop, refuse);
    }
};

/// Returns an empty string on success, and an error message otherwise.
std::string parse(const std::string& text, JSONTree& tree)
{
    // This must come before the parser runs, as a stack overflow can't be caught like the
    // exception below.
    if (isNestedTooDeeply(text))
        return "The brackets are nested too deeply.";

    try
    {
        namespace parser = boost::property_tree::json_parser::detail;
        AnyBytes encoding;
        parser::standard_callbacks<JSONTree> builder;
        parser::read_json_internal(text.begin(), text.end(), encoding, builder, "");
        tree.swap(builder.output());
        return {};
    }
    catch (const boost::property_tree::json_parser_error& error)
    {
        return "Line " + std::to_string(error.line()) + ": " + error.message() + ".";
    }
}

} // namespace

JSONData::JSONData(const std::string& text)
{
    // Only the base version of validate() can run here, and it accepts everything. So after
    // construction, isValid() just tells whether the text could be parsed.
    loadData(text);
}

bool JSONData::loadData(const std::string& text)
{
    validationErrors.clear();

    // Parsing fills a local tree, so that a failure halfway through can't leave a partial document
    // behind.
    JSONTree tree;
    const auto problem = parse(text, tree);
    if (problem.empty())
    {
        // The swap comes first because validate() reads the document itself. The new content
        // therefore stays even if validate() returns false. If it throws, `valid` keeps its
        // earlier value.
        swapDocument(tree);
        valid = validate();
    }
    else
    {
        logValidationError("Could not load JSON data. Invalid JSON format.");
        // If the file doesn't exist, the text is empty. An error message with a line number would then be confusing.
        if (!text.empty())
            logValidationError(problem);
        valid = false;
    }
    return valid;
}

bool JSONData::loadData(std::istream& stream)
{
    // Reads the stream to its end before parsing. A stream that delivers nothing, such as one for
    // a missing file, gives an empty text and thus only the general error.
    std::ostringstream text;
    text << stream.rdbuf();
    return loadData(std::move(text).str());
}

bool JSONData::saveData(std::ostream& stream, bool pretty) const
{
    const JSONTree& root = *getTreeAtPath("", OnPathNotFound::THROW_ERROR);
    // Checked before writing, so that a tree that doesn't fit leaves the stream untouched.
    if (!checkFitsJSON(root))
        return false;

    writeJSONText(root, pretty, [&](std::string_view portion) { stream << portion; });
    // Flushing brings out errors that would otherwise stay hidden in the stream's buffer. A stream
    // that had already failed before the call also ends up here as a failure.
    if (stream.flush().good())
        return true;
    std::cerr << "<unspecified file>: write error";
    return false;
}

std::string JSONData::getData() const
{
    std::ostringstream text;
    return saveData(text) ? std::move(text).str() : std::string();
}

void JSONData::clear()
{
    JSONTree empty;
    swapDocument(empty);
}

std::string JSONData::getValidationReport() const
{
    // Goes by the result of the last load. Errors logged later by a direct call of
    // validateSchema() don't change `valid`.
    if (valid)
        return "The JSON data is valid!\n";

    std::string report = "The JSON data is invalid!\n\nThese were the validation errors found:\n\n";
    for (const auto& error : validationErrors)
        report += error + "\n";
    return report;
}

void JSONData::logValidationError(std::string error)
{
    validationErrors.push_back(std::move(error));
}

bool JSONData::validateSchema(const JSONNode& node, JSONRules rules)
{
    // `&=` evaluates its right side even after a failure, unlike `&&`, so later rules still get to
    // log their errors. An empty list of rules gives true.
    bool allHold = true;
    for (const auto& rule : rules)
        allHold &= validateRule(node, rule);
    return allHold;
}

bool JSONData::validateMandatoryNode(const JSONNode& node, std::string_view path)
{
    if (node.hasNode(path))
        return true;

    logValidationError("Node '" + node.getAbsolutePath(path) + "' is mandatory but is missing.");
    return false;
}

bool JSONData::validateMandatoryArray(const JSONNode& node, std::string_view path)
{
    // Only the presence is checked. An empty array is written as "", so after reading it back it
    // can't be told from an empty string.
    return validateMandatoryNode(node, path);
}

bool JSONData::validateBooleanField(const JSONNode& node, std::string_view path, bool mandatory)
{
    return validateField(node, path, mandatory, node.hasBooleanValue(path), "a boolean");
}

bool JSONData::validateIntegerField(const JSONNode& node, std::string_view path, bool mandatory)
{
    return validateField(node, path, mandatory, node.hasIntegerValue(path), "an integer");
}

bool JSONData::validateNumericField(const JSONNode& node, std::string_view path, bool mandatory)
{
    return validateField(node, path, mandatory, node.hasNumericValue(path), "a number");
}

bool JSONData::validateVersionNumberField(const JSONNode& node, std::string_view path, bool mandatory)
{
    return validateField(node, path, mandatory, node.hasVersionNumberValue(path), "a version number");
}

bool JSONData::validateNonEmptyStringField(const JSONNode& node, std::string_view path, bool mandatory)
{
    return validateField(node, path, mandatory, node.hasNonEmptyStringValue(path), "a non-empty string");
}

bool JSONData::validateNonEmptyRelativePathField(const JSONNode& node, std::string_view path,
                                                 const std::string& baseFolder, bool mandatory)
{
    // A missing or empty field never gets as far as the file check. The string check decides:
    // missing is fine if optional, empty is an error in either case.
    if (!node.hasNonEmptyStringValue(path))
        return validateNonEmptyStringField(node, path, mandatory);

    const auto relativePath = node.getValue<std::string>(path);
    const auto file = baseFolder.empty() ? relativePath : StringUtils::appendPath(baseFolder, relativePath);
    if (isReadable(file))
        return true;

    logFieldError(node, path,
                  "is required to be a non-empty string pointing to an existing file. The file is missing: " + file);
    return false;
}

bool JSONData::validateFileFormatVersion(std::string_view path, bool mandatory)
{
    if (!validateVersionNumberField(*this, path, mandatory))
        return false;
    // The fallback equals the expected version, so an optional field that is absent passes. An
    // unquoted 1.0 passes as well, because numbers keep their text.
    if (getValue(path, FILE_FORMAT_VERSION) == FILE_FORMAT_VERSION)
        return true;

    logFieldError(*this, path, "holds a file format version unknown to this version of the sampler.");
    return false;
}

bool JSONData::validateRule(const JSONNode& node, const JSONRule& rule)
{
    using enum JSONRule::Kind;
    // `ESSENTIAL` counts as mandatory here too. It differs from `MANDATORY` only in
    // validateItems().
    const bool mandatory = rule.presence != JSONRule::Presence::OPTIONAL;
    switch (rule.kind)
    {
    case NON_EMPTY_STRING: return validateNonEmptyStringField(node, rule.path, mandatory);
    case INTEGER: return validateIntegerField(node, rule.path, mandatory);
    case NUMBER: return validateNumericField(node, rule.path, mandatory);
    case BOOLEAN: return validateBooleanField(node, rule.path, mandatory);
    case VERSION_NUMBER: return validateVersionNumberField(node, rule.path, mandatory);
    case NODE: return validateMembers(node, rule);
    case ARRAY: return validateItems(node, rule);
    // The function receives the document so that it can log its own message. If it just returns
    // false, the failure leaves no trace in the list of errors.
    case CUSTOM: return rule.check(*this, node);
    }
    return false;
}

bool JSONData::validateMembers(const JSONNode& node, const JSONRule& rule)
{
    // The children's paths are relative to this child. If an optional node is absent, its children
    // aren't checked, not even the mandatory ones.
    if (const auto child = node.getNode(rule.path))
        return validateSchema(*child, {rule.children, rule.childCount});
    return rule.presence == JSONRule::Presence::OPTIONAL || validateMandatoryNode(node, rule.path);
}

bool JSONData::validateItems(const JSONNode& node, const JSONRule& rule)
{
    using enum JSONRule::Presence;
    bool allHold = rule.presence == OPTIONAL || validateMandatoryArray(node, rule.path);
    // For an `ESSENTIAL` array that is missing, the line above has already logged the error when
    // getArrayItems() throws. tryGetArrayItems() yields no items instead, so validation goes on.
    const auto items = rule.presence == ESSENTIAL ? node.getArrayItems(rule.path) : node.tryGetArrayItems(rule.path);
    for (const auto& item : items)
        allHold &= validateSchema(item, {rule.children, rule.childCount});
    return allHold;
}

// The caller has already tested the kind and passes the result as `holdsKind`. This function only
// sorts out why the test failed and words the error, with `kind` completing the sentence.
bool JSONData::validateField(const JSONNode& node, std::string_view path, bool mandatory, bool holdsKind,
                             std::string_view kind)
{
    if (holdsKind)
        return true;

    // A present value of the wrong kind is an error even in an optional field. For example, an
    // optional boolean that holds 1 is refused.
    if (node.hasValue(path))
        logFieldError(node, path, StringUtils::concat("is required to be ", kind, "."));
    else if (mandatory)
        logFieldError(node, path, "is mandatory but is missing.");
    else
        return true;
    return false;
}

void JSONData::logFieldError(const JSONNode& node, std::string_view path, std::string_view problem)
{
    // The node adds its own position to the path, so "count" in the second item is reported as
    // 'items[1].count'.
    logValidationError(StringUtils::concat("Field '", node.getAbsolutePath(path), "' ", problem));
}

} // namespace Sampler
