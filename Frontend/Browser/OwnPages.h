// The pages that the program writes itself, as HTML.

#pragma once

#include <string>

namespace browser
{

/// Also the editor's, so that nothing flashes between two pages.
inline constexpr auto backgroundColour = "#151515";

/// WebKitGTK loads no request with a body, so a POST is a form that submits itself. `form` is "a=1&b=2", not escaped.
std::string makeFormPage(const std::string& address, const std::string& form);

std::string makeErrorPage(const std::string& reason);

} // namespace browser
