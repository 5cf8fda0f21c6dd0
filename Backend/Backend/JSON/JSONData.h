// A whole JSON document: read from text, validated, written back. All of the player's files are such. The shop's pages
// need numbers and use nlohmann's JSON; the engine, which knows no Boost, reads its projects with project/json.h.
// Written text has one form: the root is an object, every leaf is a string, "/" is escaped, an empty object or array
// is "". Reading accepts standard JSON and keeps numbers and literals as their text.

#pragma once

#include "Backend/JSON/JSONNode.h"
#include "Backend/JSON/JSONSchema.h"

#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

namespace Sampler
{

class JSONData : public JSONNode
{
public:
    /// What the system's files carry as their format version.
    static constexpr auto FILE_FORMAT_VERSION = "1.0";

    JSONData() = default;
    /// Loads the text. A subclass's `validate` cannot run yet.
    explicit JSONData(const std::string& text);

    /// Parses and validates. Text that is not JSON leaves the document as it was. What `validate` throws passes.
    bool loadData(const std::string& text);
    bool loadData(std::istream& stream);

    /// False, with the reason on the standard error stream, when the stream fails or a node has a value and children.
    bool saveData(std::ostream& stream, bool pretty = true) const;
    /// The pretty text, or nothing when it cannot be written.
    std::string getData() const;

    /// Empties the document; the outcome of the last load stays.
    void clear();

    /// The checks of a document class; the base accepts everything.
    virtual bool validate() { return true; }

    /// The outcome of the last load.
    bool isValid() const { return valid; }
    const std::vector<std::string>& getValidationErrors() const { return validationErrors; }
    std::string getValidationReport() const;
    void logValidationError(std::string error);

    /// Runs every rule on the node, in order and depth first, also after one has failed.
    bool validateSchema(const JSONNode& node, JSONRules rules);

    /// Each of these logs one error, which names the absolute path, when it returns false.
    bool validateMandatoryNode(const JSONNode& node, std::string_view path);
    bool validateMandatoryArray(const JSONNode& node, std::string_view path);
    bool validateBooleanField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateIntegerField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateNumericField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateVersionNumberField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateNonEmptyStringField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateNonEmptyRelativePathField(const JSONNode& node, std::string_view path, const std::string& baseFolder,
                                           bool mandatory);
    /// The field at the root must be exactly `FILE_FORMAT_VERSION`.
    bool validateFileFormatVersion(std::string_view path, bool mandatory);

private:
    bool validateRule(const JSONNode& node, const JSONRule& rule);
    bool validateMembers(const JSONNode& node, const JSONRule& rule);
    bool validateItems(const JSONNode& node, const JSONRule& rule);
    bool validateField(const JSONNode& node, std::string_view path, bool mandatory, bool holdsKind,
                       std::string_view kind);
    void logFieldError(const JSONNode& node, std::string_view path, std::string_view problem);

    bool valid = false;
    std::vector<std::string> validationErrors;
};

} // namespace Sampler
