// For tests: sets a Turkish locale, as DAWs do on Turkish systems.

#pragma once

#include "Files.h"

#include <clocale>
#include <cstdlib>
#include <stdexcept>

namespace test
{

/// As long as this object exists, the process uses a Turkish locale. There, "I" isn't the upper case of "i". The locale
/// doesn't have to be installed, because this class creates it in a temporary folder.
class TurkishLocale
{
public:
    TurkishLocale()
    {
        const auto command = "localedef --inputfile=tr_TR --charmap=UTF-8 " + (folder / name);
        setenv("LOCPATH", folder.path().c_str(), 1);
        if (std::system(command.c_str()) != 0 || std::setlocale(LC_ALL, name) == nullptr)
            throw std::runtime_error("The Turkish locale can't be created. Install the package \"locales\".");
    }
    ~TurkishLocale()
    {
        std::setlocale(LC_ALL, "C");
        unsetenv("LOCPATH");
    }

private:
    static constexpr auto name = "tr_TR.UTF-8";
    const TempDir folder;
};

} // namespace test
