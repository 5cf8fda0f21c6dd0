#include "TestService.h"

#include <csignal>
#include <fstream>
#include <iostream>

namespace
{

struct Options
{
    std::filesystem::path folder;
    bool isSecure = false;
    bool isSlow = false;
};

std::optional<Options> parse(const std::vector<std::string>& arguments)
{
    Options options;
    for (const auto& argument : arguments)
    {
        if (argument == "--https")
            options.isSecure = true;
        else if (argument == "--slow")
            options.isSlow = true;
        else if (argument.starts_with('-') || !options.folder.empty())
            return std::nullopt;
        else
            options.folder = argument;
    }
    return options.folder.empty() ? std::nullopt : std::optional(options);
}

void serve(const Options& options)
{
    // Blocked before there are other threads, so that only sigwait() gets them.
    sigset_t endings;
    sigemptyset(&endings);
    sigaddset(&endings, SIGINT);
    sigaddset(&endings, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &endings, nullptr);

    std::filesystem::create_directories(options.folder);
    const auto certificate =
        options.isSecure ? std::optional(service::makeCertificate(options.folder, "IP:127.0.0.1")) : std::nullopt;
    service::TestService shop(options.folder, certificate);
    if (options.isSlow)
        shop.server.setTrouble(service::paths::samples, {.bytesPerSecond = 30'000});

    if (!(std::ofstream(options.folder / "User.json") << shop.makeUserSettings() << std::flush))
        throw std::runtime_error("Can't write into " + options.folder.string() + ".");
    std::cout << shop.server.getURL() << std::endl;

    int received = 0;
    sigwait(&endings, &received);
}

} // namespace

int main(int argc, char** argv)
{
    const auto options = parse({argv + 1, argv + argc});
    if (!options)
    {
        std::cerr
            << "Usage: vesk-service [--https] [--slow] FOLDER\n\n"
               "Stands in for the maker's web service, at a free port of 127.0.0.1, until it is interrupted. It\n"
               "writes a \"User.json\" for the player into FOLDER, prints its address, and keeps its packages there.\n";
        return 2;
    }
    try
    {
        serve(*options);
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << "vesk-service: " << error.what() << '\n';
        return 1;
    }
}
