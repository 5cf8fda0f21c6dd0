#include "QvFrontend/Search/QvSearchOnlineResults.h"

#include "Backend/Images/Pictures.h"

namespace Sampler
{

QvSearchOnlineResultData::QvSearchOnlineResultData(const juce::String& titleText, const juce::String& bodyText,
                                                   const juce::Image& image)
    : title(juce::String(), titleText), text(juce::String(), bodyText)
{
    for (auto* label : {&title, &text})
        label->setColour(juce::Label::textColourId, juce::Colours::black);
    thumbnail.setImage(image);
}

juce::FlexBox& QvSearchOnlineResultData::getFlexBoxComponent()
{
    textBox.flexDirection = juce::FlexBox::Direction::column;
    textBox.items = {juce::FlexItem(80, 20, title), juce::FlexItem(80, 20, text)};
    mainBox.items = {juce::FlexItem(80, 80, thumbnail), juce::FlexItem(80, 80, textBox)};
    return mainBox;
}

juce::Image QvSearchOnlineResultData::getImageFromBase64String(const juce::String& uri)
{
    const auto type = uri.upToFirstOccurrenceOf(";", false, false).fromFirstOccurrenceOf("/", false, false);
    juce::MemoryOutputStream bytes;
    if ((type != "jpeg" && type != "png") ||
        !juce::Base64::convertFromBase64(bytes, uri.fromFirstOccurrenceOf(",", false, false)))
        return {};
    return decodePicture({static_cast<const char*>(bytes.getData()), bytes.getDataSize()});
}

void QvSearchOnlineResults::resized()
{
    juce::FlexBox row;
    for (const auto& card : cards)
    {
        for (auto* part : std::initializer_list<Component*>{&card->title, &card->text, &card->thumbnail})
            addAndMakeVisible(part);
        row.items.add(juce::FlexItem(600, 80, card->getFlexBoxComponent()));
    }
    row.performLayout(getLocalBounds());
}

} // namespace Sampler
