// What the commands share: reading words, writing lines, and answering failures.

#pragma once

#include "Backend/Model/ElementList.h"

#include <functional>
#include <sstream>

namespace Sampler
{

inline constexpr auto unknownErrorAnswer = "An unknown error occurred.";

template <typename... Pieces>
void writeLine(std::ostream& out, const Pieces&... pieces)
{
    (out << ... << pieces) << std::endl;
}

std::string toLowerCase(std::string word);
/// No shell has seen the word, so "~" is expanded here. A relative path starts in the working directory.
std::string toAbsolutePath(const std::string& word);

/// Leading digits count: "2x" is 2, and "x" is 0. The host's global locale, which may have a decimal comma, doesn't.
template <typename Number>
Number readNumber(const std::string& word)
{
    Number number{};
    std::istringstream text(word);
    text.imbue(std::locale::classic());
    text >> number;
    return number;
}

/// The row with that `word`, or null.
template <typename Row, std::size_t size>
const Row* findRow(const Row (&table)[size], std::string_view word)
{
    const auto* row = std::ranges::find(table, word, &Row::word);
    return row != std::end(table) ? row : nullptr;
}

/// The element that the word numbers, counting from 1. Null, after writing the complaint, when there is none.
template <typename T>
std::shared_ptr<T> pickByNumber(const ElementList<T>& list, const std::string& word, const char* complaint,
                                std::ostream& out)
{
    const auto number = readNumber<int>(word);
    auto element = number > 0 ? list.at(static_cast<std::size_t>(number - 1)) : nullptr;
    if (element == nullptr)
        writeLine(out, complaint);
    return element;
}

/// Answers whatever the body throws with a line. Only a fatal `Error` is then thrown on.
void runWithErrorGuard(std::ostream& out, const std::function<void()>& body);

/// Answers a standard exception with "Exception: " and its text.
void runWithExceptionLine(std::ostream& out, const std::function<void()>& body);

} // namespace Sampler
