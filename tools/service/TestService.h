// A stand-in for the maker's web service and shop, at the paths of the built-in addresses. docs/downloads.md describes
// what it answers.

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
/// Followed by the collection's id.
inline constexpr auto thumbnails = "/thumbnails/";
/// Followed by "<instrument id>/<position id>/" and a name.
inline constexpr auto samples = "/samples/";
inline constexpr auto storePage = "/app_sampler.php/v2/login/store";
inline constexpr auto licensesPage = "/app_sampler.php/v2/login/licenses";
inline constexpr auto accountPage = "/app_sampler.php/v2/login/account";
} // namespace paths

class TestService
{
public:
    /// Listens at once, and keeps its packages below the folder.
    explicit TestService(const std::filesystem::path& folder, std::optional<Certificate> certificate = {});

    /// The text of a "User.json" that sends the player here.
    std::string makeUserSettings() const;

    /// New each time.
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
