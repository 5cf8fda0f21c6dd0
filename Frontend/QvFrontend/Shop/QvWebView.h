// The settings of the web engine, and the blank page that it shows while no page of the shop is open.

#pragma once

#include <string>

namespace Sampler::QvWebView::detail
{

/// Returns the path of the program `vesk-browser`. It is in the same folder as the stand-alone player or the plug-in's
/// library.
std::string getBrowserInstallationPath();
std::string getBrowserCacheDir();
/// Returns an empty text if the web engine should use its default user agent.
std::string getBrowserUserAgent();

extern const char* const blankPage;

} // namespace Sampler::QvWebView::detail
