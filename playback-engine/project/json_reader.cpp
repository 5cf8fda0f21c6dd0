// The parser runs twice. The first time, it only checks the text, and calculates how much memory the result needs. The
// second time, it stores the result in a block of this size.
#include "project/json.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <new>
#include <string_view>

namespace
{

// The state of one run. `records_size` and `texts_size` are the totals of the first run, and the
// places to write to in the second. Both runs must therefore make the same calls to store() and
// put(). `position` never passes the end of the text, and after an error it stays where the error
// was found.
struct parser
{
    std::string_view text;
    uint32_t options;
    char* records; ///< Null while the text is only checked.
    char* texts;
    size_t position;
    size_t records_size;
    size_t texts_size;
    json_error error;
};

// Returns false, so that callers can report an error and leave with a single statement.
bool fail(parser* p, json_error error)
{
    p->error = error;
    return false;
}

bool is_at_end(const parser* p)
{
    return p->position == p->text.size();
}

// Reports a text that simply stops as a premature end, whatever was expected there.
bool fail_here(parser* p, json_error error)
{
    return fail(p, is_at_end(p) ? json_error_premature_end : error);
}

// The text may itself contain a null character, so only is_at_end() can tell whether the end is
// reached.
char peek(const parser* p)
{
    return is_at_end(p) ? '\0' : p->text[p->position];
}

bool take(parser* p, std::string_view expected)
{
    const bool is_there = p->text.substr(p->position).starts_with(expected);
    if (is_there)
        p->position += expected.size();
    return is_there;
}

/// Skips all of these characters. Returns false if there are none.
bool skip_all(parser* p, std::string_view characters)
{
    const size_t start = p->position;
    // If only such characters are left, the search returns `npos`, which becomes the end of the
    // text here.
    p->position = std::min(p->text.find_first_not_of(characters, start), p->text.size());
    return p->position > start;
}

bool skip_comment(parser* p, std::string_view opening, std::string_view closing)
{
    if (!(p->options & json_allow_comments) || !take(p, opening))
        return false;
    const size_t end = p->text.find(closing, p->position);
    // A comment that isn't closed extends to the end of the text, and isn't an error by itself.
    p->position = end == p->text.npos ? p->text.size() : end + closing.size();
    return true;
}

void skip_white_space(parser* p)
{
    do
        skip_all(p, " \t\r\n");
    while (skip_comment(p, "//", "\n") || skip_comment(p, "/*", "*/"));
}

/// Stores the record in the memory block. When the parser runs for the first time, there is no block yet. Then this
/// function only adds up the sizes, and returns null.
template <typename Record>
Record* store(parser* p, const Record& record)
{
    // Records are packed without gaps. This keeps them aligned because each record type contains a
    // pointer, so its size is a multiple of the alignment of pointers. A record with a smaller
    // alignment could misplace the ones after it.
    Record* stored = p->records ? new (p->records + p->records_size) Record(record) : nullptr;
    p->records_size += sizeof(Record);
    return stored;
}

void put(parser* p, char character)
{
    if (p->texts)
        p->texts[p->texts_size] = character;
    ++p->texts_size;
}

void put_text_since(parser* p, size_t start)
{
    for (const char character : p->text.substr(start, p->position - start))
        put(p, character);
}

json_text finish_text(parser* p, size_t start)
{
    // The length is taken before the terminator is added, so it doesn't include it. In the first
    // run the pointer is null, but the length is already right.
    const json_text text{p->texts ? p->texts + start : nullptr, p->texts_size - start};
    put(p, '\0');
    return text;
}

json_text store_text_since(parser* p, size_t start)
{
    // `start` is a position in the parsed text, while this is a position in the stored texts.
    const size_t stored_start = p->texts_size;
    put_text_since(p, start);
    return finish_text(p, stored_start);
}

void put_utf8(parser* p, uint32_t code)
{
    constexpr uint32_t first_byte_marks[] = {0x00, 0xC0, 0xE0, 0xF0};
    // Example: 0x20AC needs two further bytes. The first byte is 0xE0 | 0x2 = 0xE2, and the others
    // carry 6 bits each, 0x82 and 0xAC.
    const int further_bytes = (code >= 0x80) + (code >= 0x800) + (code >= 0x10000);
    put(p, static_cast<char>(first_byte_marks[further_bytes] | code >> 6 * further_bytes));
    for (int byte = further_bytes; byte-- > 0;)
        put(p, static_cast<char>(0x80 | (code >> 6 * byte & 0x3F)));
}

bool read_code_unit(parser* p, uint32_t* unit)
{
    const std::string_view digits = p->text.substr(p->position, 4);
    // Stops at the first character that isn't a hexadecimal digit. Fewer than four digits are an
    // error, and `position` then points behind the valid ones.
    const auto count = std::from_chars(digits.data(), digits.data() + digits.size(), *unit, 16).ptr - digits.data();
    p->position += static_cast<size_t>(count);
    return count == 4;
}

/// Reads the digits after "\u". Refuses the null character, because it would end the zero-terminated string too early.
bool read_code_point(parser* p, uint32_t* code)
{
    constexpr uint32_t high_surrogates = 0xD800;
    constexpr uint32_t low_surrogates = 0xDC00;
    constexpr uint32_t surrogate_count = 0x400;

    // The numbers are unsigned, so a code below the range wraps around to a huge value, and one
    // comparison checks both limits. A low surrogate must not come first.
    if (!read_code_unit(p, code) || *code == 0 || *code - low_surrogates < surrogate_count)
        return false;
    if (*code - high_surrogates >= surrogate_count)
        return true;
    // A high surrogate needs a low one directly after it. For example, D83D and DE00 give 0x10000
    // + 0x3D * 0x400 + 0x200 = 0x1F600.
    uint32_t low = 0;
    if (!take(p, "\\u") || !read_code_unit(p, &low) || low - low_surrogates >= surrogate_count)
        return false;
    *code = 0x10000 + (*code - high_surrogates) * surrogate_count + (low - low_surrogates);
    return true;
}

bool read_escape(parser* p)
{
    // Both texts must have the same order, because the index of a letter is used to look up its
    // meaning.
    constexpr std::string_view letters = "\"/\\bfnrt";
    constexpr std::string_view meanings = "\"/\\\b\f\n\r\t";

    const size_t start = p->position++;
    uint32_t code = 0;
    if (const size_t letter = letters.find(peek(p)); letter != letters.npos)
    {
        code = static_cast<uint32_t>(meanings[letter]);
        ++p->position;
    }
    else if (!take(p, "u") || !read_code_point(p, &code))
        return fail_here(p, json_error_invalid_escape);

    // Escapes are checked in both cases. Without the option, the characters from the backslash on
    // are copied unchanged.
    if (p->options & json_decode_escapes)
        put_utf8(p, code);
    else
        put_text_since(p, start);
    return true;
}

/// Reads the rest of a string, after its opening quotation mark.
bool read_string(parser* p, json_text* string)
{
    const size_t start = p->texts_size;
    while (!take(p, "\""))
    {
        // Has to come before the access to the text below, which needs a character at `position`.
        if (is_at_end(p))
            return fail(p, json_error_premature_end);
        if (peek(p) != '\\')
            put(p, p->text[p->position++]);
        else if (!read_escape(p))
            return false;
    }
    *string = finish_text(p, start);
    return true;
}

bool read_number(parser* p, json_text* number)
{
    constexpr std::string_view digits = "0123456789";
    const size_t start = p->position;
    take(p, "-");
    // After a leading zero, another digit is an error, and otherwise at least one digit is
    // required. So "0" and "-10" are accepted, but "012" and "-" are not.
    if (take(p, "0") ? skip_all(p, digits) : !skip_all(p, digits))
        return fail(p, json_error_invalid_number);
    if (take(p, "."))
        skip_all(p, digits);
    if (take(p, "e") || take(p, "E"))
    {
        if (!take(p, "+"))
            take(p, "-");
        skip_all(p, digits);
    }
    *number = store_text_since(p, start);
    return true;
}

/// Reads the name of a member, and the colon after it.
bool read_name(parser* p, json_text* name)
{
    // A quotation mark isn't among the characters of unquoted names, so quoted names still work
    // when the option is set.
    const size_t start = p->position;
    if ((p->options & json_allow_unquoted_names) &&
        skip_all(p, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_"))
        *name = store_text_since(p, start);
    else if (!take(p, "\""))
        return fail_here(p, json_error_invalid_name);
    else if (!read_string(p, name))
        return false;

    skip_white_space(p);
    return take(p, ":") || ((p->options & json_allow_equals_sign) && take(p, "=")) ||
           fail_here(p, json_error_expected_colon);
}

// read_value() and read_list() call each other, once for each level of nesting.
bool read_value(parser* p, uint32_t depth, json_value* value);

/// Reads the rest of an object or an array, after its opening bracket. If `closing` is empty, the list ends at the end
/// of the text.
bool read_list(parser* p, json_type type, std::string_view closing, uint32_t depth, json_value* value)
{
    const auto take_closing = [&]
    {
        skip_white_space(p);
        return closing.empty() ? is_at_end(p) : take(p, closing);
    };
    // Limits the recursion, so that deeply nested text can't exhaust the stack. The outermost list
    // has depth 1.
    if (depth > json_max_depth)
        return fail(p, json_error_invalid_value);

    json_list list{};
    for (json_item* last = nullptr; !take_closing(); ++list.count)
    {
        if (list.count > 0)
        {
            if (!take(p, ",") && !(p->options & json_allow_missing_commas))
                return fail_here(p, json_error_expected_comma);
            // Leaves the loop before the count is raised again, so "[1,]" has one item.
            if ((p->options & json_allow_trailing_comma) && take_closing())
                break;
            skip_white_space(p);
        }

        json_item item{};
        // The value is read before its item is stored, so nested records come first in the block.
        // That doesn't matter, because records are only found through pointers.
        if ((type == json_type_object && !read_name(p, &item.name)) || !read_value(p, depth, &item.value))
            return false;
        // The stored copy is linked afterwards, when the next item exists. In the first run it is
        // null, so `last` stays null and nothing is written through it.
        json_item* stored = store(p, item);
        (last ? last->next : list.first) = stored;
        last = stored;
    }
    *value = {store(p, list), type};
    return true;
}

bool read_text(parser* p, json_type type, json_value* value)
{
    json_text text{};
    if (!(type == json_type_string ? read_string(p, &text) : read_number(p, &text)))
        return false;
    *value = {store(p, text), type};
    return true;
}

bool read_value(parser* p, uint32_t depth, json_value* value)
{
    skip_white_space(p);
    if (take(p, "{"))
        return read_list(p, json_type_object, "}", depth + 1, value);
    if (take(p, "["))
        return read_list(p, json_type_array, "]", depth + 1, value);
    if (take(p, "\""))
        return read_text(p, json_type_string, value);
    if (peek(p) == '-' || (peek(p) >= '0' && peek(p) <= '9'))
        return read_text(p, json_type_number, value);

    // Only compares the beginning. Whatever follows is left to the caller, so "[trueish]" fails
    // with a missing comma unless missing commas are allowed.
    if (take(p, "true"))
        *value = {nullptr, json_type_true};
    else if (take(p, "false"))
        *value = {nullptr, json_type_false};
    else if (take(p, "null"))
        *value = {nullptr, json_type_null};
    else
        return fail_here(p, json_error_invalid_value);
    return true;
}

/// Stores the root at the beginning of the memory block. So the caller can free the whole block with the pointer to the
/// root.
json_value* read_root(parser* p)
{
    json_value unstored{};
    // Reserves the place of the root before anything else is stored. In the second run the value
    // is written directly into the block. In the first run it goes to `unstored`, and the function
    // returns null even on success, so the caller has to look at `error`.
    json_value* root = store(p, unstored);
    json_value* value = root ? root : &unstored;
    if (p->options & json_root_without_braces)
        read_list(p, json_type_object, "", 1, value);
    else
        read_value(p, 0, value);
    return root;
}

json_parse_result locate_error(const parser& p)
{
    const std::string_view before = p.text.substr(0, p.position);
    const size_t newline = before.rfind('\n');
    return {.error = p.error,
            .offset = p.position,
            .line = 1 + static_cast<size_t>(std::ranges::count(before, '\n')),
            .column = p.position - (newline == before.npos ? 0 : newline)};
}

} // namespace

json_value* json_parse_ex(const char* text, size_t size, uint32_t options, json_allocate_function allocate,
                          void* user_data, json_parse_result* result)
{
    json_parse_result unwanted;
    if (!result)
        result = &unwanted;

    // A null text is treated as empty. `records` and `texts` are left out and therefore null,
    // which makes this the run that only measures.
    parser sizing{.text = {text, text ? size : 0}, .options = options};
    read_root(&sizing);
    if (sizing.error != json_error_none)
    {
        *result = locate_error(sizing);
        return nullptr;
    }

    // The records come first, because they need the alignment of the block. The texts behind them
    // are single characters and can start anywhere.
    const size_t block_size = sizing.records_size + sizing.texts_size;
    auto* block = static_cast<char*>(allocate ? allocate(user_data, block_size) : std::malloc(block_size));
    *result = {.error = block ? json_error_none : json_error_allocation};
    if (!block)
        return nullptr;
    // Uses the same text and options, so it takes the same path as the first run, fills the block
    // exactly, and can't fail. That's why `error` isn't checked again.
    parser filling{.text = sizing.text, .options = options, .records = block, .texts = block + sizing.records_size};
    return read_root(&filling);
}

json_value* json_parse(const char* text, size_t size)
{
    return json_parse_ex(text, size, 0, nullptr, nullptr, nullptr);
}
