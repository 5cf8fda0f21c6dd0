// A JSON document that can be parsed, validated and written. The player uses it for all of its own files.
//
// Documents can be read from any standard JSON text. Numbers, booleans and null are stored as text. When a document is
// written, the root is an object, all values are strings, "/" is escaped, and empty objects and arrays become "".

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
    static constexpr auto FILE_FORMAT_VERSION = "1.0";

    JSONData() = default;
    /// Loads the text. This doesn't call the validate() function of a subclass, because the subclass isn't constructed
    /// yet.
    explicit JSONData(const std::string& text);

    /// Parses the text, calls validate(), and returns its result. If the text isn't JSON, returns false and doesn't
    /// change the document. If validate() throws an exception, the caller gets it.
    bool loadData(const std::string& text);
    bool loadData(std::istream& stream);

    /// Returns false if the stream fails, or if a node has both a value and children. The reason is written to the
    /// standard error stream.
    bool saveData(std::ostream& stream, bool pretty = true) const;
    /// Returns the document as indented text, or an empty string if it can't be written as JSON.
    std::string getData() const;

    /// Empties the document, but keeps the result and the errors of the last validation.
    void clear();

    /// Subclasses can override this function to check a document after it was loaded.
    virtual bool validate() { return true; }

    /// Returns true if the last load succeeded.
    bool isValid() const { return valid; }
    const std::vector<std::string>& getValidationErrors() const { return validationErrors; }
    std::string getValidationReport() const;
    void logValidationError(std::string error);

    /// Returns true if the node follows all rules. If a rule is broken, logs an error and continues with the next rule,
    /// so that all errors are found at once. But if an array is missing and its rule is `ESSENTIAL`, throws an
    /// `InvalidJSONPathError`.
    bool validateSchema(const JSONNode& node, JSONRules rules);

    /// These functions return true if the node or field at the path is valid. Otherwise they log an error with its full
    /// path, and return false. A missing field is only an error if it is mandatory.
    bool validateMandatoryNode(const JSONNode& node, std::string_view path);
    bool validateMandatoryArray(const JSONNode& node, std::string_view path);
    bool validateBooleanField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateIntegerField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateNumericField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateVersionNumberField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateNonEmptyStringField(const JSONNode& node, std::string_view path, bool mandatory);
    bool validateNonEmptyRelativePathField(const JSONNode& node, std::string_view path, const std::string& baseFolder,
                                           bool mandatory);
    /// Checks that the field contains exactly `FILE_FORMAT_VERSION`. The path begins at the root of the document.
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
