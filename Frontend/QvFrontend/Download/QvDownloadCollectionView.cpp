/*
 * Stacks the instrument rows to the right of the picture and below the title. getRequiredHeight()
 * and resized() use the same constants, so the rows fit into the height that is asked for.
 */
#include "QvFrontend/Download/QvDownloadCollectionView.h"

#include "QvFrontend/Toolkit/Look/QvLookAndFeel.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{
namespace
{

constexpr int rowsLeft = 182, rowsTop = 39;
constexpr int rowHeight = QvDownloadInstrumentView::rowHeight;
constexpr int leastHeight = 191;

} // namespace

void QvDownloadCollectionView::show(const juce::String& collectionTitle, const juce::Image& picture)
{
    // Images are equal if they share their pixel data. The pixels themselves aren't compared.
    if (title == collectionTitle && thumbnail == picture)
        return;
    title = collectionTitle;
    thumbnail = picture;
    repaint();
}

int QvDownloadCollectionView::getRequiredHeight() const
{
    // The additional row leaves space at the bottom. Two instruments need 39 + 3 * 50 = 189, which
    // is raised to 191, and three need 239.
    return std::max(leastHeight, rowsTop + rowHeight * static_cast<int>(instrumentViews.size() + 1));
}

void QvDownloadCollectionView::resized()
{
    int y = rowsTop;
    for (const auto& row : instrumentViews)
    {
        row->setBounds(rowsLeft, y, getWidth() - rowsLeft, rowHeight);
        y += rowHeight;
    }
}

void QvDownloadCollectionView::paint(juce::Graphics& graphics)
{
    graphics.setImageResamplingQuality(juce::Graphics::highResamplingQuality);
    graphics.drawImage(thumbnail, {0, 0, 107, 147});

    drawTextLine(graphics, title, QvFont::heading, QvColours::light, {130, 6, getWidth() - 130, 12});

    graphics.setColour(juce::Colour(0xff282828));
    graphics.fillRect(getLocalBounds().withLeft(rowsLeft).withY(rowsTop).withHeight(1));
}

} // namespace Sampler
