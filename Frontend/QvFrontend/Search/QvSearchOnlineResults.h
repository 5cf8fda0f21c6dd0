// Cards for results from the online catalogue, and the panel that lines them up.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvSearchOnlineResultData
{
public:
    QvSearchOnlineResultData(const juce::String& titleText, const juce::String& bodyText, const juce::Image& image);

    /// The picture, and beside it the title above the text. It stays the card's.
    juce::FlexBox& getFlexBoxComponent();

    /// From a data URI of the type "png" or "jpeg". Null for anything else.
    static juce::Image getImageFromBase64String(const juce::String& uri);

    QvLabel title, text;
    juce::ImageComponent thumbnail{"ThumbnailImage"};

private:
    juce::FlexBox mainBox, textBox;
};

class QvSearchOnlineResults : public juce::Component
{
public:
    QvSearchOnlineResults() : Component("QvSearchOnlineResults") {}

    void resized() override;

    std::vector<std::shared_ptr<QvSearchOnlineResultData>> cards;
};

} // namespace Sampler
