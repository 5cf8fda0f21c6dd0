#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"

#include "QvFrontend/Toolkit/Images/ScreenScale.h"

#include <cstring>

namespace Sampler
{
namespace
{

using enum DragAndDropDataType;

static_assert(sizeof(LibraryEntries) == 2 * 5 * DragNDropArticulationArray::numberOfSlots,
              "LibraryEntries must not contain padding, because its bytes are copied.");

/// Returns a block that contains the bytes of all fields, without padding between them.
template <typename... Fields>
juce::MemoryBlock pack(const Fields&... fields)
{
    juce::MemoryBlock block;
    (block.append(&fields, sizeof fields), ...);
    return block;
}

template <typename... Fields>
bool unpack(const juce::MemoryBlock& block, Fields&... fields)
{
    if (block.getSize() != (sizeof fields + ...))
        return false;
    const char* next = block.begin();
    (std::memcpy(&fields, std::exchange(next, next + sizeof fields), sizeof fields), ...);
    return true;
}

bool unpackPayload(const juce::MemoryBlock& block, DragPayload& payload)
{
    switch (static_cast<DragAndDropDataType>(block[0]))
    {
    case instrument:
    case libraryInstrument: return unpack(block, payload.type, payload.instrument);
    case articulation:
    case polyMapPreset: return unpack(block, payload.type, payload.instrument, payload.child);
    case libraryArticulations: return unpack(block, payload.type, payload.instrument, payload.entries);
    }
    return false;
}

} // namespace

void DragNDropArticulationArray::append(int index, bool isLegatoVariant)
{
    const auto slot = static_cast<std::size_t>(std::ranges::find(indices, emptySlot) - indices.begin());
    if (slot == numberOfSlots)
        return;
    indices[slot] = index;
    flags[slot] = isLegatoVariant;
}

juce::MemoryBlock describeDrag(const QvInstrumentModel* dragged)
{
    return pack(instrument, dragged);
}

juce::MemoryBlock describeDrag(const QvInstrumentModel* owner, const QvArticulationModel* dragged)
{
    return pack(articulation, owner, dragged);
}

juce::MemoryBlock describeDrag(const QvInstrumentModel* owner, const QvPolyMapPresetModel* dragged)
{
    return pack(polyMapPreset, owner, dragged);
}

juce::MemoryBlock describeDrag(const QvLibraryInstrumentModel* dragged)
{
    return pack(libraryInstrument, dragged);
}

juce::MemoryBlock describeDrag(const QvLibraryInstrumentModel* owner, const LibraryEntries& entries)
{
    return pack(libraryArticulations, owner, entries);
}

std::optional<DragPayload> readDragDescription(const juce::var& description)
{
    const auto* block = description.getBinaryData();
    DragPayload payload;
    if (block == nullptr || block->isEmpty() || !unpackPayload(*block, payload))
        return std::nullopt;
    return payload;
}

juce::Image makeDragLabelImage(const juce::String& text, int furtherEntries)
{
    constexpr int width = 133, height = 14;
    const float scale = getScreenScale();
    const juce::Image image(juce::Image::ARGB, juce::roundToInt(width * scale), juce::roundToInt(height * scale), true);
    juce::Graphics graphics(image);
    graphics.addTransform(juce::AffineTransform::scale(scale));
    graphics.setColour(juce::Colour(0xffdfdfdf));
    graphics.fillRoundedRectangle(0, 0, width, height, 8.0f);
    graphics.setColour(juce::Colour(0xff1b1b1b));
    graphics.setFont(juce::Font(17.0f));
    graphics.drawText(text, 9, 0, 100, height, juce::Justification::centredRight, true);
    if (furtherEntries > 0)
        graphics.drawText("+" + juce::String(furtherEntries), 110, 0, 23, height, juce::Justification::centredLeft);
    return image;
}

bool isDragGesture(const juce::MouseEvent& event)
{
    return event.mouseWasDraggedSinceMouseDown() && event.getDistanceFromDragStart() >= 2;
}

void startDrag(juce::Component& source, const juce::MemoryBlock& description, const juce::Image& image)
{
    // If a row is removed while the mouse button is pressed on it, the tree keeps the row's component, but gives it an
    // empty size. JUCE would crash on the empty drag image.
    if (source.getBounds().isEmpty())
        return;
    if (auto* container = juce::DragAndDropContainer::findParentDragContainerFor(&source))
        container->startDragging(description, &source, juce::ScaledImage(image, getScreenScale()), false);
}

} // namespace Sampler
