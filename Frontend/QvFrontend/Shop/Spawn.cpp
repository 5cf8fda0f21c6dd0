#include "QvFrontend/Shop/Spawn.h"

#include <fcntl.h>
#include <spawn.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

namespace Sampler
{
namespace
{

/// Some hosts set these variables in order to use their own versions of certain libraries. Other programs may not work
/// with these versions, so they don't get the variables.
constexpr std::string_view hostVariables[] = {"LD_LIBRARY_PATH=", "LD_PRELOAD=", "GTK_PATH=", "GTK_MODULES="};

std::vector<char*> listEnvironment()
{
    std::vector<char*> variables;
    for (char** each = environ; *each != nullptr; ++each)
        if (std::ranges::none_of(hostVariables, [&](auto name) { return std::string_view(*each).starts_with(name); }))
            variables.push_back(*each);
    variables.push_back(nullptr);
    return variables;
}

std::vector<char*> listArguments(const std::vector<std::string>& arguments)
{
    std::vector<char*> pointers;
    for (const auto& argument : arguments)
        pointers.push_back(const_cast<char*>(argument.c_str()));
    pointers.push_back(nullptr);
    return pointers;
}

void initialiseDescriptors(posix_spawn_file_actions_t& actions, std::optional<int> inputAndOutput)
{
    posix_spawn_file_actions_init(&actions);
    for (const int standard : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        if (inputAndOutput && standard != STDERR_FILENO)
            posix_spawn_file_actions_adddup2(&actions, *inputAndOutput, standard);
        else
            posix_spawn_file_actions_addopen(&actions, standard, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
}

void initialiseAttributes(posix_spawnattr_t& attributes)
{
    sigset_t none, all;
    sigemptyset(&none);
    sigfillset(&all);
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSID);
}

} // namespace

std::optional<pid_t> spawn(const std::vector<std::string>& arguments, std::optional<int> inputAndOutput)
{
    const auto argv = listArguments(arguments), environment = listEnvironment();
    posix_spawn_file_actions_t actions;
    posix_spawnattr_t attributes;
    initialiseDescriptors(actions, inputAndOutput);
    initialiseAttributes(attributes);

    pid_t id = 0;
    const int error = posix_spawnp(&id, argv.front(), &actions, &attributes, argv.data(), environment.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return error == 0 ? std::optional(id) : std::nullopt;
}

} // namespace Sampler
