#include "QvFrontend/Search/QvSearchViewArticulationSubItem.h"

#include "Backend/JSON/JSONNode.h"

namespace Sampler
{

QvSearchViewArticulationSubItemComponent::QvSearchViewArticulationSubItemComponent(
    const juce::StringArray& titles, std::weak_ptr<QvLibraryInstrumentModel> found, Listener& owner)
    : ArticulationButtons(std::move(found)), listener(owner)
{
    for (const auto& title : titles)
    {
        auto& button = *buttons.add(std::make_unique<QvSingleLineButton>(title, false));
        button.setQvFont(QvFont::normal);
        addButton(button, Kind::articulation, buttons.size() - 1);
    }
}

void QvSearchViewArticulationSubItemComponent::resized()
{
    constexpr int leftX = 145, height = 19;
    const auto font = QvLookAndFeel::getQvFont(QvFont::normal);
    const int rows = (buttons.size() + 1) / 2;
    // If a title in the left column is long, move the right column further to the right.
    int rightX = juce::roundToInt(static_cast<float>(getParentWidth()) * 0.40767673f) - 47;
    for (int index = 0; auto* button : buttons)
    {
        const bool isLeft = index < rows;
        button->setBounds(isLeft ? leftX : rightX, 10 + 20 * (index++ % rows),
                          font.getStringWidth(button->getButtonText()) + height, height);
        if (isLeft)
            rightX = std::max(rightX, button->getRight());
    }
}

void QvSearchViewArticulationSubItemComponent::titleWasPressed(const std::string& title, Kind)
{
    if (const auto found = instrument.lock())
        listener.articulationWasSelected(title, *found);
}

void QvSearchViewArticulationSubItemComponent::entryWasDoubleClicked(const EntryIds& ids)
{
    if (const auto found = instrument.lock())
        listener.entryWasDoubleClicked(ids, *found);
}

QvSearchViewArticulationSubItem::QvSearchViewArticulationSubItem(const juce::String& uniqueName,
                                                                 std::weak_ptr<QvLibraryInstrumentModel> found,
                                                                 const JSONNode& document, Listener& owner)
    : name(uniqueName), instrument(std::move(found)), listener(owner)
{
    for (const auto& item : document.getArrayItems("ArticulationTitles"))
        titles.add(item.getValue<std::string>("Title"));
}

std::unique_ptr<juce::Component> QvSearchViewArticulationSubItem::createItemComponent()
{
    return std::make_unique<QvSearchViewArticulationSubItemComponent>(titles, instrument, listener);
}

void QvSearchViewArticulationSubItem::itemDoubleClicked(const juce::MouseEvent&)
{
    if (const auto found = instrument.lock())
        listener.entryWasDoubleClicked({}, *found);
}

} // namespace Sampler
