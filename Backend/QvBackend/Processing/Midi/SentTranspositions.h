// Makes sure that a note isn't sent to the engine twice if several instruments play it.

#pragma once

#include <bitset>

namespace Sampler
{

/// Remembers the transpositions with which one incoming note has already been sent to the engine. The note is passed to
/// all instruments in turn, together with this object. When an instrument sends the note, the engine also plays it on
/// the other instruments with the same channel and transposition. So these instruments must not send the note again.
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
