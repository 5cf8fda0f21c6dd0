// Creates the certificate that the test service needs for HTTPS. The service creates a new one at each start.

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

/// Creates a self-signed certificate. `name` is the address of the server, such as "IP:127.0.0.1" or
/// "DNS:shop.example". Throws an exception if something fails.
Certificate makeCertificate(const std::filesystem::path& folder, const std::string& name);

} // namespace service
