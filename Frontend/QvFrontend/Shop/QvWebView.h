// The settings of the web engine, and the page that it shows between two others.

#pragma once

#include <string>

namespace Sampler::QvWebView::detail
{

/// Of `vesk-browser`, which lies beside the running binary: in a host, beside the plug-in's library.
std::string getBrowserInstallationPath();
std::string getBrowserCacheDir();
/// Empty for the engine's own.
std::string getBrowserUserAgent();

/// HTML.
extern const char* const blankPage;

} // namespace Sampler::QvWebView::detail
