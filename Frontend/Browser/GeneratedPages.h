// Creates the HTML of pages that don't come from a server.

#pragma once

#include <string>

namespace browser
{

/// The player's window has the same colour behind the web pages, so that it doesn't flash when one page replaces
/// another.
inline constexpr auto backgroundColour = "#151515";

/// Returns a page that sends a POST request by submitting a form. This is necessary because WebKitGTK can't load a
/// request with a body. `form` contains the fields, such as "a=1&b=2". Don't encode special characters, because WebKit
/// does this. A value can't contain "&".
std::string makeFormPage(const std::string& address, const std::string& form);

std::string makeErrorPage(const std::string& reason);

} // namespace browser
