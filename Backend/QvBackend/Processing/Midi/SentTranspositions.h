// Makes sure that a note isn't sent to the engine twice if several instruments play it.

#pragma once

#include <bitset>

namespace Sampler
{

/// Remembers with which transpositions an incoming note has already been sent to the engine. The engine plays each note
/// on all instruments with the same channel and transposition. So the instruments share this object, and only the first
/// of them sends the note.
class SentTranspositions
{
public:
    /// Note numbers have seven bits, so transpositions 128 apart give the same note.
    static constexpr bool areEquivalent(int a, int b) { return indexOf(a) == indexOf(b); }

    bool contains(int transposition) const { return flags[indexOf(transposition)]; }

    /// Returns true if the transposition is new. In this case, the caller has to send the note.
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
