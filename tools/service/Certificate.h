// The service's identity for HTTPS, made anew at each start.

#pragma once

#include <filesystem>
#include <string>

namespace service
{

/// The paths of two PEM files.
struct Certificate
{
    std::string file, privateKeyFile;
};

/// Signs itself. `name` is written as in "IP:127.0.0.1" or "DNS:shop.example". Throws every failure.
Certificate makeCertificate(const std::filesystem::path& folder, const std::string& name);

} // namespace service
