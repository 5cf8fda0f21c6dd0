// Describes what the user drags onto the articulation map, which is the list of loaded instruments. Also starts the
// drag and draws its image.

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

/// The type of the dragged object. This is the first byte of a drag description.
enum class DragAndDropDataType : std::uint8_t
{
    instrument,
    articulation,
    polyMapPreset,
    libraryInstrument,
    libraryArticulations
};

/// Articulations or presets that the user drags from the library. `indices` contains their indices in the library
/// instrument, followed by empty slots. In `flags`, 1 marks the legato variant of an articulation.
struct DragNDropArticulationArray
{
    static constexpr std::size_t numberOfSlots = 1024;
    static constexpr std::int32_t emptySlot = -1;

    DragNDropArticulationArray() { indices.fill(emptySlot); }

    /// Does nothing if all slots are used.
    void append(int index, bool isLegatoVariant = false);

    std::array<std::int32_t, numberOfSlots> indices;
    std::array<std::uint8_t, numberOfSlots> flags{};
};

/// Articulations and presets of one library instrument.
struct LibraryEntries
{
    DragNDropArticulationArray articulations, presets;
};

juce::MemoryBlock describeDrag(const QvInstrumentModel* instrument);
juce::MemoryBlock describeDrag(const QvInstrumentModel* instrument, const QvArticulationModel* articulation);
juce::MemoryBlock describeDrag(const QvInstrumentModel* instrument, const QvPolyMapPresetModel* preset);
juce::MemoryBlock describeDrag(const QvLibraryInstrumentModel* libraryInstrument);
juce::MemoryBlock describeDrag(const QvLibraryInstrumentModel* libraryInstrument, const LibraryEntries& entries);

/// The content of a drag description. Don't dereference the pointers, because the objects may have been deleted since
/// the drag began. Use the addresses only to search for the objects.
struct DragPayload
{
    DragAndDropDataType type{};
    /// Depending on `type`, `instrument` points to a QvInstrumentModel or a QvLibraryInstrumentModel. `child` points to
    /// an articulation or a preset of a loaded instrument, or is null.
    const void* instrument = nullptr;
    const void* child = nullptr;
    LibraryEntries entries;
};

/// Returns an empty result if describeDrag() hasn't created this description.
std::optional<DragPayload> readDragDescription(const juce::var& description);

/// Draws the text on a light label. If `furtherEntries` is 2, for example, "+2" follows the text.
juce::Image makeDragLabelImage(const juce::String& text, int furtherEntries = 0);

/// Returns true if the pointer has moved far enough to start a drag: by 4 pixels, or by 2 pixels if the button has been
/// held for more than 0.3 seconds. Smaller movements happen during normal clicks.
bool isDragGesture(const juce::MouseEvent& event);

/// Starts a drag in the nearest parent of `source` that is a juce::DragAndDropContainer. Does nothing if there is none,
/// or if `source` is already being dragged. The image must be drawn at the scale that getScreenScale() returns.
void startDrag(juce::Component& source, const juce::MemoryBlock& description, const juce::Image& image);

} // namespace Sampler
