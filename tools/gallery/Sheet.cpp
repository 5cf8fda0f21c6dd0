/*
 * Lays out widgets and captions from top to bottom. The height of the component marks where the
 * next row begins, and `next` is the top left corner of the next cell. Widgets are child
 * components, while captions and headings are only stored and then drawn in paint().
 */
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

constexpr int sheetWidth = 1000, margin = 20, captionHeight = 20, headingHeight = 28;

class Painting : public juce::Component
{
public:
    explicit Painting(std::function<void(juce::Graphics&)> function) : paintFunction(std::move(function)) {}

    void paint(juce::Graphics& graphics) override { paintFunction(graphics); }

private:
    std::function<void(juce::Graphics&)> paintFunction;
};

} // namespace

Sheet::Sheet()
{
    setSize(sheetWidth, margin);
    startRow();
}

// Destroys the objects in reverse order, which a vector doesn't promise by itself. A widget is
// thus gone before the look or value that was kept for it earlier.
Sheet::~Sheet()
{
    while (!things.empty())
        things.pop_back();
}

void Sheet::startRow()
{
    next = {margin, getHeight()};
}

void Sheet::section(const juce::String& heading)
{
    // The baseline uses the old height, and startRow() needs the new one, so setSize() has to stay
    // between them.
    texts.push_back({heading, {margin, getHeight() + headingHeight / 2}, true});
    setSize(sheetWidth, getHeight() + headingHeight);
    startRow();
}

void Sheet::addPainting(const juce::String& caption, int width, int height, std::function<void(juce::Graphics&)> paint)
{
    add<Painting>(caption, width, height, std::move(paint));
}

void Sheet::place(juce::Component& widget, const juce::String& caption, int width, int height)
{
    const int cellWidth = std::max(width, getQvFont(QvFont::tiny).getStringWidth(caption));
    // A cell that is too wide for the sheet stays in the first column instead of leaving an empty
    // row.
    if (next.x > margin && next.x + cellWidth > sheetWidth - margin)
        startRow();

    texts.push_back({caption, next.translated(0, captionHeight - 8), false});
    addAndMakeVisible(widget);
    widget.setBounds(next.x, next.y + captionHeight, width, height);
    setSize(sheetWidth, std::max(getHeight(), next.y + captionHeight + height + margin));
    next.x += cellWidth + margin;
}

void Sheet::paint(juce::Graphics& graphics)
{
    graphics.fillAll(getQvColour(QvColours::window));
    for (const auto& [text, baseline, isHeading] : texts)
    {
        graphics.setFont(getQvFont(isHeading ? QvFont::large : QvFont::tiny));
        graphics.setColour(getQvColour(isHeading ? QvColours::light : QvColours::dimText));
        graphics.drawSingleLineText(text, baseline.x, baseline.y);
    }
}

std::map<juce::String, SheetFiller>& getSheets()
{
    // Created on first use, because the SheetEntry constants of other files register themselves
    // during static initialisation, in an order that isn't fixed.
    static std::map<juce::String, SheetFiller> sheets;
    return sheets;
}

} // namespace Sampler::gallery
