// For tests: changes the global locale, as some hosts do.

#pragma once

#include <locale>
#include <string>

namespace test
{

/// As long as this object exists, C++ streams use a decimal comma. They write 1234.5 as "1.234,5", unless they have
/// their own locale.
class DecimalCommaLocale
{
public:
    ~DecimalCommaLocale() { std::locale::global(before); }

private:
    struct Punctuation : std::numpunct<char>
    {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };

    const std::locale before = std::locale::global(std::locale(std::locale::classic(), new Punctuation));
};

} // namespace test
