#include "GeneratedPages.h"

#include <glib.h>

#include <sstream>

namespace browser
{
namespace
{

std::string escape(const std::string& text)
{
    g_autofree char* escaped = g_markup_escape_text(text.c_str(), -1);
    return escaped;
}

std::string makePage(const std::string& content)
{
    return std::string("<!DOCTYPE html><meta charset='utf-8'><body style='background: ") + backgroundColour +
           "; color: #eeeeee; font: 16px sans-serif; text-align: center; margin: 50px'>" + content;
}

} // namespace

std::string makeFormPage(const std::string& address, const std::string& form)
{
    std::string fields;
    std::istringstream pairs(form);
    for (std::string name, value; std::getline(pairs, name, '='); value.clear())
    {
        std::getline(pairs, value, '&');
        fields += "<input type='hidden' name='" + escape(name) + "' value='" + escape(value) + "'>";
    }
    return makePage("<form method='post' action='" + escape(address) + "'>" + fields +
                    "</form><script>document.forms[0].submit()</script>");
}

std::string makeErrorPage(const std::string& reason)
{
    return makePage("<p>The page cannot be loaded.<p>" + escape(reason));
}

} // namespace browser
