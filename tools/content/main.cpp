/*
 * Command line program that writes both test instruments to a folder and prints the resulting
 * paths, one per line. Errors go to the error stream, with status 2 for wrong arguments and 1 for
 * a failure while writing.
 */
#include "TestPages.h"
#include "TestTone.h"

#include <iostream>

int main(int argc, char** argv)
{
    const std::vector<std::string> arguments(argv + 1, argv + argc);
    const bool isPacked = !arguments.empty() && arguments.front() == "--packed";
    // "--packed" alone is rejected, because two arguments are then required.
    if (arguments.size() != (isPacked ? 2u : 1u) || arguments.back().empty() || arguments.back().starts_with('-'))
    {
        std::cerr << "Usage: vesk-testcontent [--packed] FOLDER\n\n"
                     "Writes the test instruments \"testtone\" and \"testpages\" to FOLDER, and prints the paths of\n"
                     "their .qvmf files. With --packed, the files of each microphone position are packed into a\n"
                     ".qvmeta file and a .qvarc file.\n";
        return 2;
    }
    try
    {
        const auto packaging = isPacked ? content::Packaging::packed : content::Packaging::plain;
        // Both instruments are written before the loop starts, so a failure in either one prints
        // no paths.
        for (const auto& paths : {content::writeTestTone(arguments.back(), packaging),
                                  content::writeTestPages(arguments.back(), packaging)})
            for (const auto& path : paths)
                std::cout << path << '\n';
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << "vesk-testcontent: " << error.what() << '\n';
        return 1;
    }
}
