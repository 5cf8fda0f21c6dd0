// Names, addresses and versions that are used in the whole player. In paths, "${HOME}" stands for the user's home
// folder.

#pragma once

namespace Sampler::QvBackendConstants
{

namespace Files
{
inline constexpr auto APPLICATION_DATA_DIRPATH = "${HOME}/Library/Application Support/Brenmoor/VESK Player";
inline constexpr auto SYSTEM_DRIVE_CONTENT_BASEPATH = "${HOME}/Library/Application Support/Brenmoor/VESK Player";
inline constexpr auto EXTRA_DRIVE_CONTENT_RELPATH = "Brenmoor/VESK Player";
inline constexpr auto CONTENT_DIRECTORY_RELPATH = "Content";
inline constexpr auto DOWNLOAD_DIRECTORY_RELPATH = "Download";
inline constexpr auto THUMBNAILS_DIRECTORY_RELPATH = "Content/Thumbnails";
inline constexpr auto SYNC_FILENAME = "Sync.json";
inline constexpr auto LIBRARY_FILENAME = "Library.json";
inline constexpr auto CONSOLE_FILENAME = "Console.json";
inline constexpr auto APPLICATION_FILENAME = "Application.json";
inline constexpr auto USER_CONTEXT_FILENAME = "User.json";
inline constexpr auto INDEX_DB_FILENAME = "Index.db";
inline constexpr auto DEFAULT_SAMPLER_FILE_EXTENSION = "qvs";
inline constexpr auto BROWSER_CACHE_DIRPATH = "Application Support/Brenmoor/VESK Player/BrowserCache";
} // namespace Files

namespace Online
{
namespace Production
{
inline constexpr auto SHOP_START_PAGE_URL = "https://www.brenmoor.example/app_sampler.php/v2/login/store";
inline constexpr auto MY_LICENSES_PAGE_URL = "https://www.brenmoor.example/app_sampler.php/v2/login/licenses";
inline constexpr auto MY_ACCOUNT_PAGE_URL = "https://www.brenmoor.example/app_sampler.php/v2/login/account";
inline constexpr auto APPROVED_JAVASCRIPT_BASE_URL = "https://www.brenmoor.example/";
inline constexpr auto APPROVED_RESOURCE_BASE_URL = "https://www.brenmoor.example/";
inline constexpr auto WEB_SERVICE_BASE_URL = "https://www.brenmoor.example/api/v1";
inline constexpr auto ONLINE_CHECK_URL = "https://www.brenmoor.example/robots.txt";
inline constexpr auto BROWSER_USER_AGENT = "Brenmoor Sampler";
} // namespace Production

namespace Test
{
inline constexpr auto SHOP_START_PAGE_URL = "https://test.brenmoor.example/app_sampler.php/v2/login/store";
inline constexpr auto MY_LICENSES_PAGE_URL = "https://test.brenmoor.example/app_sampler.php/v2/login/licenses";
inline constexpr auto MY_ACCOUNT_PAGE_URL = "https://test.brenmoor.example/app_sampler.php/v2/login/account";
inline constexpr auto APPROVED_JAVASCRIPT_BASE_URL = "https://test.brenmoor.example/";
inline constexpr auto APPROVED_RESOURCE_BASE_URL = "https://test.brenmoor.example/";
inline constexpr auto WEB_SERVICE_BASE_URL = "https://test.brenmoor.example/api/v1";
inline constexpr auto ONLINE_CHECK_URL = "https://test.brenmoor.example/robots.txt";
inline constexpr auto BROWSER_USER_AGENT = "Brenmoor Sampler";
} // namespace Test

/// The addresses that the shop model uses unless "User.json" contains others.
namespace Defaults = Production;

inline constexpr auto INSTALLATION_PATH_REGISTRY_KEY =
    R"(HKEY_LOCAL_MACHINE\Software\Brenmoor\VESK Player\InstallPath)";
} // namespace Online

namespace Processing
{
/// The default value of `QvUserContextModel::getMergeMicPublicKey`. This key has no effect: each merged microphone
/// position is encrypted with a new key of its own.
inline constexpr auto MERGEMICPUBKEY = "MIICITANBgkqhkiG9w0BAQEFAAOCAg4AMIICCQKCAQEAi77trEo3WvEuwrC7Gns0zbN3l7QZ\n"
                                       "5mFXIZgxfJUKOxxp6114ZpfTGnEGVraigcFWZ8gTqaGiqD7VCZE8NWX9el8ix4i0yzl/FNEG\n"
                                       "rvJyKNW4twbkMFbH+fX53Wcv6qFJg4ch+dLo3zn50/XIMsGHnlyBP2USOH909qV6W84gtUl0\n"
                                       "Cq59VmXmACAoZ+E+bawhIJ9KIXhMajgI8ywOnuhQMxDCIl9W4KRORRifFyOVDhBTqY3Qh9IN\n"
                                       "OgxZCSWBf/Z0GihEa1apoEif8J9GL22YMbEVpkgMTKtlvizeiKVe/KNdPZL3D89/fd1GJV5h\n"
                                       "BX1HG4rEKKbEE4l5JgjKn/inFQKCAQBH/vk8YqaFkEHzk9ibHGtGeXVqQjqkyiCSSXFQ3CVb\n"
                                       "DHwGdEvmMXb6Y8ZKFkufIpBULqu784+bovWbwVSojCbtDuTRQYTtx2aPRLl+yY7kKpplVapi\n"
                                       "DJFuiisMSGRKVBtiJtGSiX2h3ez/tmj0eqsNu8tjE7JcC07CbHG9tcJjJX21sKhAwizW8uDp\n"
                                       "J/w4+fX9M020+t5VlOjVYWSbtdxMWzlfntoA2Lems9EFDV5iSBuwX4ZqdFPjz2SCy3YDvSGB\n"
                                       "p6srELYHU4ZnLJJ5nO/6YufGqZyut7lnctcIqkeF0aHeqYFypa0jd8NF1sJRxcVp16uuriq9\n"
                                       "kmmo2BiwuvbD";
} // namespace Processing

namespace Version
{
inline constexpr auto ProductTitle = "VESK Player";
/// The version of the CMake project. It has four numbers. Users see the first three, and the last one is the build
/// number.
extern const char* const ProductVersion;
/// If this isn't empty, it appears after the version in the credits.
inline constexpr auto BUILD_IDENTIFIER = "";
} // namespace Version

} // namespace Sampler::QvBackendConstants
