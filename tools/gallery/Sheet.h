// One page of the gallery. It has several headings, and below each heading, there are rows of widgets and images. Each
// widget and each image has a caption. Each file in the folder sheets/ fills one page.

#pragma once

#include "QvFrontend/Toolkit/Look/SelfStyled.h"

#include <map>

namespace Sampler::gallery
{

class Sheet : public SelfStyled<juce::Component>
{
public:
    Sheet();
    ~Sheet() override;

    /// Starts a new row under this heading.
    void section(const juce::String& heading);

    /// Creates a widget, and places it after the last one. `arguments` are passed to the constructor of the widget.
    template <typename Widget, typename... Arguments>
    Widget& add(const juce::String& caption, int width, int height, Arguments&&... arguments)
    {
        auto& widget = keep<Widget>(std::forward<Arguments>(arguments)...);
        place(widget, caption, width, height);
        return widget;
    }

    void addPainting(const juce::String& caption, int width, int height, std::function<void(juce::Graphics&)> paint);

    /// Creates an object that exists longer than all widgets that are added later. Use this for objects that these
    /// widgets need, such as a LookAndFeel.
    template <typename Thing, typename... Arguments>
    Thing& keep(Arguments&&... arguments)
    {
        auto thing = std::make_shared<Thing>(std::forward<Arguments>(arguments)...);
        things.push_back(thing);
        return *thing;
    }

    void place(juce::Component& widget, const juce::String& caption, int width, int height);

    void paint(juce::Graphics&) override;

private:
    struct Text
    {
        juce::String text;
        juce::Point<int> baseline;
        bool isHeading;
    };

    void startRow();

    std::vector<std::shared_ptr<void>> things;
    std::vector<Text> texts;
    juce::Point<int> next;
};

using SheetFiller = void (*)(Sheet&);

/// Returns the functions that fill the sheets. The keys are the names of the sheets, which are also used as file names.
std::map<juce::String, SheetFiller>& getSheets();

/// To add a sheet to the gallery, define a constant of this type.
struct SheetEntry
{
    SheetEntry(const char* name, SheetFiller fill) { getSheets().emplace(name, fill); }
};

} // namespace Sampler::gallery
