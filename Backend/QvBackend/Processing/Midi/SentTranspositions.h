// Keeps one incoming note from being sent to the engine twice.

#pragma once

#include <bitset>

namespace Sampler
{

/// The transpositions with which an incoming event has gone to the engine. One send reaches the patches of every
/// instrument with that channel and transposition, so the instruments share one set for each event.
class SentTranspositions
{
public:
    /// Note numbers have seven bits, so transpositions 128 apart give the same note.
    static constexpr bool areEquivalent(int a, int b) { return indexOf(a) == indexOf(b); }

    bool contains(int transposition) const { return flags[indexOf(transposition)]; }

    /// True when it is new, and the caller is the one to send.
    bool claim(int transposition)
    {
        const bool isNew = !contains(transposition);
        flags[indexOf(transposition)] = true;
        return isNew;
    }

private:
    static constexpr unsigned flagCount = 128;
    static constexpr unsigned indexOf(int transposition) { return static_cast<unsigned>(transposition) % flagCount; }

    std::bitset<flagCount> flags;
};

} // namespace Sampler
