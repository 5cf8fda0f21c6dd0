#include "Phrase.h"
#include "Piano.h"
#include "Recording.h"

#include <iostream>

namespace
{

constexpr auto usage = "Usage: vesk-piano packages               names the npm packages that hold the recordings\n"
                       "       vesk-piano build MODULES FOLDER   makes the piano of those in the folder node_modules\n"
                       "       vesk-piano files                  names the files that this writes into FOLDER\n"
                       "       vesk-piano install FOLDER         enters the piano into the player's library\n"
                       "       vesk-piano phrase FILE.mid        writes a few bars to play on it\n"
                       "       vesk-piano check FILE.wav         fails unless its first seconds can be heard\n";

constexpr double checkedSeconds = 5;

void printLines(const std::vector<std::string>& lines)
{
    for (const auto& line : lines)
        std::cout << line << '\n';
}

/// Returns false if the arguments aren't a valid command.
bool run(const std::vector<std::string>& arguments)
{
    const auto is = [&](const char* command, std::size_t operands)
    { return arguments.size() == 1 + operands && arguments.front() == command; };

    if (is("packages", 0))
        printLines(piano::getPackageNames());
    else if (is("build", 2))
        printLines(piano::writePiano(arguments[1], arguments[2]));
    else if (is("files", 0))
        printLines(piano::listPianoFiles());
    else if (is("install", 1))
        piano::installPiano(arguments[1]);
    else if (is("phrase", 1))
        piano::writePhrase(arguments[1]);
    else if (is("check", 1))
        piano::readRecording(arguments[1], checkedSeconds);
    else
        return false;
    return true;
}

} // namespace

int main(int argc, char** argv)
{
    try
    {
        if (run({argv + 1, argv + argc}))
            return 0;
        std::cerr << usage;
        return 2;
    }
    catch (const std::exception& error)
    {
        std::cerr << "vesk-piano: " << error.what() << '\n';
        return 1;
    }
}
