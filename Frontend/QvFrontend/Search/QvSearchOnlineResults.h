// Shows search results from the online catalogue as cards in a row. The player doesn't search online at the moment.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvSearchOnlineResultData
{
public:
    QvSearchOnlineResultData(const juce::String& titleText, const juce::String& bodyText, const juce::Image& image);

    /// Returns the layout of this search result: a picture, and next to it the title above the text. The returned
    /// object belongs to the search result.
    juce::FlexBox& getFlexBoxComponent();

    /// Reads an image from a data URI that contains PNG or JPEG data. Returns a null image for all other data.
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
