// One page of the gallery: exhibits with captions, in rows under headings. Each file in sheets/ fills one.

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

    /// Makes a widget from `arguments` and gives it the next place.
    template <typename Widget, typename... Arguments>
    Widget& add(const juce::String& caption, int width, int height, Arguments&&... arguments)
    {
        auto& widget = keep<Widget>(std::forward<Arguments>(arguments)...);
        place(widget, caption, width, height);
        return widget;
    }

    void addPainting(const juce::String& caption, int width, int height, std::function<void(juce::Graphics&)> paint);

    /// Makes something that lives longer than all that is added later, such as a look.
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

/// By the name of the sheet's file.
std::map<juce::String, SheetFiller>& getSheets();

/// A constant of this type puts a sheet into the gallery.
struct SheetEntry
{
    SheetEntry(const char* name, SheetFiller fill) { getSheets().emplace(name, fill); }
};

} // namespace Sampler::gallery
