#include "QvBackend/Processing/Midi/QvMidiChords.h"

#include <algorithm>

namespace Sampler::QvMidiChords
{

std::span<const QvMidiChord> getAll()
{
    static const QvMidiChord chords[] = {
        {"Major", {0, 4, 7}},
        {"Minor", {0, 3, 7}},
        {"Augmented", {0, 4, 8}},
        {"Diminished", {0, 3, 6}},
        {"Pure7", {0, 7}},
        {"Major6", {0, 4, 7, 9}},
        {"Major7", {0, 4, 7, 11}},
        {"Dominant7", {0, 4, 7, 10}},
        {"Dominant7b5", {0, 4, 6, 10}},
        {"MinorMajor7", {0, 3, 7, 11}},
        {"Minor6", {0, 3, 7, 9}},
        {"Minor7", {0, 3, 7, 10}},
        {"Minor7_sharp_5", {0, 3, 8, 10}},
        {"AugmentedMajor7", {0, 4, 8, 11}},
        {"Augmented7_7_sharp_5", {0, 4, 8, 10}},
        {"HalfDiminished7_m7b5", {0, 3, 6, 10}},
        {"Diminished7", {0, 3, 6, 9}},
        {"Major9", {0, 2, 4, 7, 11}},
        {"Dominant7b", {0, 1, 4, 7}},
        {"Dominant9", {0, 2, 4, 7, 10}},
        {"Dominant7b9", {0, 1, 4, 7, 10}},
        {"Dominant7_sharp_9", {0, 3, 4, 7, 10}},
        {"Dominant7_sharp_5b9", {0, 1, 4, 8, 10}},
        {"MinorMajor9", {0, 2, 3, 7, 11}},
        {"Minor9", {0, 2, 3, 7, 10}},
        {"Minor7b9", {0, 1, 3, 7, 10}},
        {"AugmentedMajor9", {0, 2, 4, 8, 11}},
        {"Augmented9", {0, 2, 4, 8, 10}},
        {"HalfDiminished9", {0, 2, 3, 6, 10}},
        {"HalfDimMinor9", {0, 1, 3, 6, 10}},
        {"Diminished9", {0, 2, 3, 6, 9}},
        {"DiminishedMinor9", {0, 1, 3, 6, 9}},
        {"Major11", {0, 2, 4, 5, 7, 11}},
        {"Dominant11", {0, 2, 5, 4, 7, 10}},
        {"Dominant9_sharp_11", {0, 2, 4, 6, 7, 10}},
        {"MinorMajor11", {0, 2, 3, 5, 7, 11}},
        {"Minor11", {0, 2, 3, 5, 7, 10}},
        {"AugmentedMajor11", {0, 2, 4, 5, 8, 11}},
        {"Augmented11", {0, 2, 4, 5, 8, 10}},
        {"HalfDiminished11", {0, 1, 3, 5, 6, 10}},
        {"Diminished11", {0, 1, 3, 4, 6, 9}},
        {"Major13", {0, 2, 4, 5, 7, 9, 11}},
        {"Dominant13", {0, 2, 4, 5, 7, 9, 10}},
        {"Dominant9b13", {0, 2, 4, 7, 8, 10}},
        {"MinorMajor13", {0, 2, 3, 5, 7, 9, 11}},
        {"Minor13", {0, 2, 3, 5, 7, 9, 10}},
        {"AugmentedMajor13", {0, 2, 4, 5, 8, 9, 11}},
        {"Augmented13", {0, 2, 4, 5, 8, 9, 10}},
        {"HalfDiminished13", {0, 2, 3, 5, 6, 9, 10}},
        {"add9", {0, 2, 4, 7}},
        {"madd9", {0, 2, 3, 7}},
        {"Sixadd9", {0, 2, 4, 7, 9}},
        {"m6add9", {0, 2, 3, 7, 9}},
        {"add11", {0, 4, 5, 7}},
        {"madd11", {0, 3, 5, 7}},
        {"Sevenadd11", {0, 4, 5, 7, 10}},
        {"m7add11", {0, 3, 5, 7, 10}},
        {"maj7add11", {0, 4, 5, 7, 11}},
        {"mMaj7add11", {0, 3, 5, 7, 11}},
        {"Sevenadd13", {0, 4, 7, 9, 10}},
        {"m7add13", {0, 3, 7, 9, 10}},
        {"Maj7add13", {0, 4, 7, 9, 11}},
        {"mMaj7add13", {0, 3, 7, 9, 11}},
        {"Sus2", {0, 2, 7}},
        {"Sus4", {0, 5, 7}},
        {"SixSus4", {0, 5, 7, 9}},
        {"SevenSus4", {0, 5, 7, 10}},
        {"Maj7Sus4", {0, 5, 7, 11}},
        {"SevenSus4b9", {0, 1, 5, 7, 10}},
        {"NineSus4", {0, 2, 5, 7, 10}},
        {"Maj9Sus4", {0, 2, 5, 7, 11}},
    };
    return chords;
}

const QvMidiChord* find(std::string_view name)
{
    const auto chords = getAll();
    const auto found = std::ranges::find(chords, name, &QvMidiChord::name);
    return found != chords.end() ? &*found : nullptr;
}

} // namespace Sampler::QvMidiChords
