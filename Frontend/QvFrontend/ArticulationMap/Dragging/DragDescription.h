// What a drag onto the articulation map carries, how it looks and when it begins.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>
#include <optional>

namespace Sampler
{

class QvArticulationModel;
class QvInstrumentModel;
class QvLibraryInstrumentModel;
class QvPolyMapPresetModel;

/// The first byte of a description.
enum class DragAndDropDataType : std::uint8_t
{
    instrument,
    articulation,
    polyMapPreset,
    libraryInstrument,
    libraryArticulations
};

/// Places in a library instrument's list of articulations or of presets. The used slots come first.
struct DragNDropArticulationArray
{
    static constexpr std::size_t numberOfSlots = 1024;
    static constexpr std::int32_t emptySlot = -1;

    DragNDropArticulationArray() { indices.fill(emptySlot); }

    /// Nothing happens when all slots are used.
    void append(int index, bool isLegatoVariant = false);

    std::array<std::int32_t, numberOfSlots> indices;
    std::array<std::uint8_t, numberOfSlots> flags{};
};

/// Some entries of one library instrument.
struct LibraryEntries
{
    DragNDropArticulationArray articulations, presets;
};

juce::MemoryBlock describeDrag(const QvInstrumentModel* instrument);
juce::MemoryBlock describeDrag(const QvInstrumentModel* instrument, const QvArticulationModel* articulation);
juce::MemoryBlock describeDrag(const QvInstrumentModel* instrument, const QvPolyMapPresetModel* preset);
juce::MemoryBlock describeDrag(const QvLibraryInstrumentModel* libraryInstrument);
juce::MemoryBlock describeDrag(const QvLibraryInstrumentModel* libraryInstrument, const LibraryEntries& entries);

/// The objects may have gone since the drag began: their addresses are only good for looking them up.
struct DragPayload
{
    DragAndDropDataType type{};
    /// Of the map or of the library.
    const void* instrument = nullptr;
    const void* child = nullptr;
    LibraryEntries entries;
};

/// Nothing for whatever describeDrag() hasn't written.
std::optional<DragPayload> readDragDescription(const juce::var& description);

/// The text on a light label, followed by "+2" for two further entries.
juce::Image makeDragLabelImage(const juce::String& text, int furtherEntries = 0);

/// Whether the pointer is far enough from the press: 4 pixels, or 2 after a moment. A hand that clicks isn't steady.
bool isDragGesture(const juce::MouseEvent& event);

/// In the nearest drag container above the source, if there is one. Nothing happens while that source is being dragged.
/// The image is drawn at getScreenScale().
void startDrag(juce::Component& source, const juce::MemoryBlock& description, const juce::Image& image);

} // namespace Sampler
