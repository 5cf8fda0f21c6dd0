// The writer runs twice. The first time, it only calculates the length of the text.
#include "project/json.h"

#include <cstdlib>
#include <string_view>

namespace
{

// State of one pass. `size` is both the length so far and the position of the next piece, so both
// passes advance in the same way.
struct writer
{
    std::string_view indent;
    std::string_view newline;
    std::string_view colon;
    char* text; ///< Null while only the length is calculated.
    size_t size;
};

void put(writer* w, std::string_view piece)
{
    if (w->text)
        piece.copy(w->text + w->size, piece.size());
    w->size += piece.size();
}

// Copies the text without escaping it, so it must already be in the form that the output needs.
// Numbers use the same path with an empty quotation mark.
void put_text(writer* w, const json_text& text, std::string_view quotation_mark)
{
    put(w, quotation_mark);
    put(w, {text.text, text.length});
    put(w, quotation_mark);
}

void start_line(writer* w, size_t depth)
{
    put(w, w->newline);
    for (size_t level = 0; level < depth; ++level)
        put(w, w->indent);
}

// Declared here because lists and values call each other recursively.
bool put_value(writer* w, const json_value& value, size_t depth);

bool put_list(writer* w, const json_value& value, size_t depth)
{
    const bool is_object = value.type == json_type_object;
    const json_item* first = json_get_list(value).first;
    put(w, is_object ? "{" : "[");
    for (const json_item* item = first; item; item = item->next)
    {
        start_line(w, depth + 1);
        if (is_object)
        {
            put_text(w, item->name, "\"");
            put(w, w->colon);
        }
        if (!put_value(w, item->value, depth + 1))
            return false;
        if (item->next)
            put(w, ",");
    }
    // An empty list skips this, so it stays on one line as [] or {}.
    if (first)
        start_line(w, depth);
    put(w, is_object ? "}" : "]");
    return true;
}

bool put_value(writer* w, const json_value& value, size_t depth)
{
    switch (value.type)
    {
    case json_type_string: put_text(w, json_get_text(value), "\""); return true;
    case json_type_number: put_text(w, json_get_text(value), ""); return true;
    case json_type_object:
    case json_type_array: return put_list(w, value, depth);
    case json_type_true: put(w, "true"); return true;
    case json_type_false: put(w, "false"); return true;
    case json_type_null: put(w, "null"); return true;
    }
    // A value with an unknown type ends up here. The failure passes up through the lists, and
    // write() returns null before it allocates anything.
    return false;
}

char* write(writer w, const json_value* root, size_t* size)
{
    // The order matters: the first pass must finish before malloc, because it determines w.size.
    // The extra byte is for the terminating null.
    if (!root || !put_value(&w, *root, 0) || !(w.text = static_cast<char*>(std::malloc(w.size + 1))))
        return nullptr;
    // The second pass starts at the beginning of the block. Its result needs no check, because it
    // visits the same values as the first pass, which succeeded.
    w.size = 0;
    put_value(&w, *root, 0);
    w.text[w.size] = '\0';
    if (size)
        *size = w.size + 1;
    return w.text;
}

} // namespace

char* json_write_minified(const json_value* root, size_t* size)
{
    // Indent and newline stay empty, so start_line() adds nothing.
    return write({.colon = ":"}, root, size);
}

char* json_write_pretty(const json_value* root, const char* indent, const char* newline, size_t* size)
{
    return write({indent ? indent : "  ", newline ? newline : "\n", " : "}, root, size);
}
