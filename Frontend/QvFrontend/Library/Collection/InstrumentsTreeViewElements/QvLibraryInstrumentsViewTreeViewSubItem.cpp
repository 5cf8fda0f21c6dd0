/*
 * Fills the space below an instrument row with one text button per title and passes presses on to
 * a listener. The tree item counts the buttons when it is constructed, which fixes its height, and
 * creates the component later from a weak reference to the instrument. The component adds the
 * articulations first and then slots the presets in between them, so the array order is also the
 * display order that resized() uses.
 */
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewSubItem.h"

#include "QvBackend/Library/Series/QvLibraryInstrumentModel.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/InstrumentRowLayout.h"
#include "QvFrontend/Toolkit/Look/ButtonLooks.h"

namespace Sampler
{
namespace
{

using Buttons = QvLibraryInstrumentsViewTreeViewSubItemComponent;

// Must give the same number as the buttons that the component's constructor makes, because the row
// height depends on it. With 2 presets and 3 articulations, one of which has a legato variant, the
// result is 2 + 2 + 1 + 1 = 6.
int countButtons(const QvLibraryInstrumentModel& instrument)
{
    auto count = static_cast<int>(instrument.polyMapPresets.size());
    for (const auto& articulation : instrument.articulations.snapshot())
        count += hasLegatoVariant(*articulation) ? 2 : 1;
    return count;
}

} // namespace

struct Buttons::Looks
{
    Looks()
    {
        special.textColourOff = QvLookAndFeel::getPaletteColour(41);
        special.textColourOn = special.textColourOff.brighter(0.3f);
    }

    QvSingleLineButtonLf plain;
    QvSpecialingleLineButtonLf special;
};

Buttons::QvLibraryInstrumentsViewTreeViewSubItemComponent(QvLibraryInstrumentModel& shown, Listener& owner)
    : ArticulationButtons(shown.weak_from_this()), listener(owner)
{
    for (int index = 0; const auto& articulation : shown.articulations.snapshot())
    {
        // The legato button comes before the button of its articulation. Both get the same index,
        // so only the second call increments it.
        if (hasLegatoVariant(*articulation))
            makeButton(articulation->title.get() + " + LEG", Kind::legatoVariant, index);
        makeButton(articulation->title.get(), Kind::articulation, index++);
    }
    for (int index = 0; const auto& preset : shown.polyMapPresets.snapshot())
    {
        // Adding `index` makes up for the presets that were inserted before this one. With three
        // articulation buttons and presets at 1 and 2, the places are 1 + 0 = 1 and 2 + 1 = 3,
        // which gives A, preset, A, preset, A.
        const int place = std::min(preset->insertAfterArticIdx.get(), buttons.size()) + index;
        makeButton(preset->title.get(), Kind::polyMapPreset, index++, place);
    }
}

Buttons::~QvLibraryInstrumentsViewTreeViewSubItemComponent() = default;

void Buttons::makeButton(const juce::String& title, Kind kind, int index, int place)
{
    auto& button = *buttons.insert(place, std::make_unique<juce::TextButton>(title));
    button.setLookAndFeel(kind == Kind::articulation ? &looks->plain : &looks->special);
    addButton(button, kind, index);
}

void Buttons::resized()
{
    const auto cells = layOutArticulationCells(getWidth(), buttons.size());
    for (std::size_t index = 0; auto* button : buttons)
    {
        const auto& cell = cells[index++];
        // A button is as wide as its text, but never wider than its cell.
        const int textWidth = looks->plain.buttonFont.getStringWidth(button->getButtonText());
        button->setBounds(cell.withWidth(std::min(textWidth, cell.getWidth())));
    }
}

void Buttons::titleWasPressed(const std::string& title, Kind kind)
{
    if (kind == Kind::polyMapPreset)
        listener.polyMapPresetWasSelected(title);
    else
        listener.articulationWasSelected(title);
}

QvLibraryInstrumentsViewTreeViewSubItem::QvLibraryInstrumentsViewTreeViewSubItem(QvLibraryInstrumentModel& shown,
                                                                                 Listener& owner)
    : instrument(shown.weak_from_this()), listener(owner), height(getArticulationCellsHeight(countButtons(shown)))
{
}

std::unique_ptr<juce::Component> QvLibraryInstrumentsViewTreeViewSubItem::createItemComponent()
{
    const auto shown = instrument.lock();
    // If the instrument no longer exists, the row gets no component.
    return shown != nullptr ? std::make_unique<Buttons>(*shown, listener) : nullptr;
}

} // namespace Sampler
