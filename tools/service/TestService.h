// An imitation of the web service and the web shop from which the player downloads instruments. It uses the same paths
// as the real addresses that are built into the player. docs/downloads.md describes its answers.

#pragma once

#include "Catalogue.h"
#include "Server.h"

namespace service
{

namespace paths
{
inline constexpr auto onlineCheck = "/robots.txt";
inline constexpr auto api = "/api/v1";
inline constexpr auto purchased = "/api/v1/purchased";
inline constexpr auto metadata = "/api/v1/download-metadata";
inline constexpr auto samplesAddress = "/api/v1/get-samples-download-url";
inline constexpr auto search = "/api/v1/search";
inline constexpr auto similar = "/api/v1/similar";
/// Followed by the id of the collection.
inline constexpr auto thumbnails = "/thumbnails/";
/// Followed by "<instrument id>/<position id>/" and a file name.
inline constexpr auto samples = "/samples/";
inline constexpr auto storePage = "/app_sampler.php/v2/login/store";
inline constexpr auto licensesPage = "/app_sampler.php/v2/login/licenses";
inline constexpr auto accountPage = "/app_sampler.php/v2/login/account";
} // namespace paths

class TestService
{
public:
    /// Starts the server. The packages that it offers for download are stored in a subfolder of `folder`.
    explicit TestService(const std::filesystem::path& folder, std::optional<Certificate> certificate = {});

    /// Returns the text of a "User.json" file. With this file, the player connects to the test service.
    std::string makeUserSettings() const;

    /// The key that the player has to send with its requests. Each TestService creates its own key.
    const std::string apiKey;
    Catalogue catalogue;
    Server server;

private:
    Answer answer(const Request& request);
    Answer answerForm(const Request& request);
    Answer answerSamples(const std::string& path);
    Answer listCollections(const std::vector<Collection>& collections) const;
};

} // namespace service
