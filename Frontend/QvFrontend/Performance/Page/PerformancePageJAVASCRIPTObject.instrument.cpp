// The functions of the script object "PerformancePage" for the articulation selector, the poly-map circle and the chord
// arranger.

#include "QvFrontend/Performance/Page/PerformancePageJAVASCRIPTObject.h"

#include "QvFrontend/Performance/Page/PageFunctionRows.h"
#include "QvFrontend/Performance/PolyMap/QvPolyMapView.h"
#include "QvFrontend/Performance/Selector/QvSingleArticulationView.h"

namespace Sampler
{
namespace
{

using namespace PageFunctionRows;
using Selector = QvSingleArticulationView;
using Circle = QvPolyMapView;

/// Adds a card, unless there is already one with the same title and the same note.
void addCard(Selector& selector, Text title, Text note, int position)
{
    auto titles = selector.getTitles(), notes = selector.getNotes();
    for (int index = 0; index < titles.size(); ++index)
        if (titles[index] == title && notes[index] == note)
            return;
    titles.insert(position, title);
    notes.insert(position, note);
    selector.setArticulationInfo(std::move(titles), std::move(notes));
}

void removeCard(Selector& selector, int position)
{
    auto titles = selector.getTitles(), notes = selector.getNotes();
    titles.remove(position);
    notes.remove(position);
    selector.setArticulationInfo(std::move(titles), std::move(notes));
}

int getSelectedCard(Selector& selector)
{
    return selector.getCurrentActiveArticIdx();
}

void insertZone(Circle& circle, int position, Text title, int value)
{
    auto zones = circle.getArticulationInfo();
    zones.insert(position, {title, value});
    circle.setArticulationInfo(std::move(zones));
}

void removeZone(Circle& circle, int position)
{
    auto zones = circle.getArticulationInfo();
    zones.remove(position);
    circle.setArticulationInfo(std::move(zones));
}

} // namespace

std::span<const Object::Function> PerformancePageJAVASCRIPTObject::getInstrumentWidgetFunctions()
{
    static const Function functions[] = {
        row("addArticulationSelector", [](Page& view, Text id, bool visible) { view.addMonoView(id, visible); }),
        row("addArticulationSelectorArticulation", addCard),
        row("removeArticulationSelectorArticulation", removeCard),
        row("getArticulationSelectorArticulationName",
            [](Selector& selector, int position) { return selector.getTitles()[position]; }),
        row("getArticulationSelectorArticulationNote",
            [](Selector& selector, int position) { return selector.getNotes()[position]; }),
        row("clearArticulationSelectorArticulation", [](Selector& selector) { selector.setArticulationInfo({}, {}); }),
        row("getArticulationSelectorSelectedIdx", getSelectedCard),
        row("setArticulationSelectorSelectedIdx", [](Selector& selector, int index) { selector.goToArticIdx(index); }),
        row("setArticulationSelectorColor",
            [](Selector& selector, juce::Colour colour) { selector.setInstrumentColour(colour); }),
        row("getArticulationSelectorColor", [](Selector& selector) { return toText(selector.getInstrumentColour()); }),
        row("getArticulationSelectorCurrentSelectedArticulationIDX", getSelectedCard),

        row("addPolyCircle", [](Page& view, Text id, bool visible) { view.addPolyView(id, visible); }),
        row("setPolyCircleCentrePieceSize", [](Circle& circle, int size) { circle.setCenterPieceSize(size); }),
        row("insertPolyCircleArticulation", insertZone),
        row("removePolyCircleArticulation", removeZone),
        row("getPolyCircleArticulationName",
            [](Circle& circle, int position) { return circle.getArticulationInfo()[position].title; }),
        row("setPolyCircleHighlightArticulation",
            [](Circle& circle, int position, bool on) { circle.highlightCircle(position, on); }),
        row("setPolyCircleColor", [](Circle& circle, juce::Colour colour) { circle.setInstrumentColour(colour); }),
        row("setPolyCircleDynamicRangeSliderVisible",
            [](Circle& circle, bool visible) { circle.dynamicsSlider.setVisible(visible); }),
        row("setPolyCircleDynamicRangeSliderValue",
            [](Circle& circle, double value) { circle.dynamicsSlider.setValue(value, juce::dontSendNotification); }),
        row("getPolyCircleDynamicRangeSliderValue", [](Circle& circle) { return circle.dynamicsSlider.getValue(); }),

        row("addMidiChordsArranger",
            [](Page& view, Text id, bool visible) { view.addMidiChordsArranger(id, visible); }),
    };
    return functions;
}

} // namespace Sampler
