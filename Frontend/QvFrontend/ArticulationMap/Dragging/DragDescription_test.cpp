#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

#include <gtest/gtest.h>

namespace Sampler
{
namespace
{

template <typename Model>
const Model* const somewhere = reinterpret_cast<const Model*>(0x1122334455667788);

TEST(DragDescription, EntriesCanBeReadBackFromTheDescription)
{
    LibraryEntries entries;
    entries.presets.append(3);
    for (int index = 0; index < 1030; ++index)
        entries.articulations.append(index, index == 1);

    const auto block = describeDrag(somewhere<QvLibraryInstrumentModel>, entries);
    EXPECT_EQ(block.getSize(), 10249u);
    const auto payload = readDragDescription(block).value();
    EXPECT_EQ(payload.type, DragAndDropDataType::libraryArticulations);
    EXPECT_EQ(payload.instrument, somewhere<void>);
    EXPECT_EQ(payload.entries.articulations.indices.back(), 1023);
    EXPECT_EQ(payload.entries.articulations.flags, entries.articulations.flags);
    EXPECT_EQ(payload.entries.presets.indices, entries.presets.indices);
}

TEST(DragDescription, InvalidDescriptionsAreRejected)
{
    auto unknown = describeDrag(somewhere<QvInstrumentModel>), cut = unknown;
    unknown[0] = 5;
    cut.setSize(8);
    for (const juce::var& description : {juce::var(), juce::var("text"), juce::var(juce::Array<juce::var>{0, 1}),
                                         juce::var(juce::MemoryBlock()), juce::var(unknown), juce::var(cut)})
        EXPECT_FALSE(readDragDescription(description));
}

} // namespace
} // namespace Sampler
