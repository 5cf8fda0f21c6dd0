// A test fixture with the articulation map in the real editor. The instrument "testtone" is in the library.

#pragma once

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvFrontend/ArticulationMap/Dragging/DragDescription.h"
#include "QvFrontend/ArticulationMap/Items/MapItemComponent.h"
#include "QvFrontend/ArticulationMap/QvArticulationMapItemsView.h"
#include "QvFrontend/MainWindow/QvSamplerView.h"
#include "testing/EditorRig.h"

namespace test
{

/// Waits until all samples are preloaded and every row has its component.
inline void waitForRows(EditorRig& rig)
{
    const auto isPreloading = [](const auto& each) { return each.preloadInitiated.get(); };
    const auto isBusy = [&](const Sampler::QvInstrumentModel& each)
    { return isPreloading(each) || each.articulations.find(isPreloading); };
    if (!rig.waitForPreloads())
        throw std::runtime_error("The samples were not preloaded in time.");
    rig.tick();
    rig.settle();
    if (!rig.waitUntil([&] { return !rig.model.instruments.find(isBusy); }))
        throw std::runtime_error("The rows don't show that the samples are preloaded.");
    rig.settle();
}

/// Each instrument, articulation and preset has a row. The rows are numbered from top to bottom, beginning with 0.
struct MapRig : EditorRig
{
    MapRig()
    {
        install();
        resizeEditor(1380, 900);
    }

    void install()
    {
        paths = content::writeTestTone(folder / "installed", content::Packaging::plain, tone);
        model.getLibraryModel().importMicPositionFiles(paths);
    }

    Sampler::QvLibraryInstrumentModel& inLibrary() { return *model.getLibraryModel().tryGetInstrumentWithId(tone.id); }
    Sampler::QvInstrumentModel& instrument(std::size_t index = 0) { return *model.instruments.at(index); }
    Sampler::QvArticulationMapItemsView& tree() { return find<Sampler::QvArticulationMapItemsView>(); }

    void add(const std::vector<std::string>& ids = {})
    {
        model.loadInstrument(*inLibrary().getInstrumentDefinition(), {.ids = ids});
        waitForRows();
    }

    void waitForRows() { test::waitForRows(*this); }

    Spot onRow(int row, int x = 150, int y = 11)
    {
        tree().recalculateIfNeeded();
        return {tree(), tree().getItemOnRow(row)->getItemPosition(true).getPosition().translated(x, y)};
    }

    Spot above(int row) { return onRow(row, 150, 2); }
    Spot under(int row) { return onRow(row, 150, 20); }
    Spot belowAll() { return onRow(tree().getNumRowsInTree() - 1, 150, 22 + 40); }

    Sampler::MapItemComponent& rowComponent(int row)
    {
        auto* hit = tree().getComponentAt(*onRow(row).point);
        return dynamic_cast<Sampler::MapItemComponent&>(*hit);
    }

    /// Returns the text of all rows, as the user sees it. Example: "01 Test Tone, C0 Sustain".
    std::string readRows()
    {
        std::string text;
        for (int row = 0; row < tree().getNumRowsInTree(); ++row)
        {
            const auto shown = readRow(row);
            text += (row > 0 ? ", " : "") + shown;
        }
        return text;
    }

    std::string readRow(int row)
    {
        std::map<int, juce::String> textsByX;
        for (auto* child : rowComponent(row).getChildren())
            if (const auto* box = dynamic_cast<juce::ComboBox*>(child); child->isVisible())
                textsByX[child->getX()] = box ? box->getText() : dynamic_cast<juce::Label&>(*child).getText();
        return (textsByX.begin()->second + " " + textsByX.rbegin()->second).toStdString();
    }

    /// Lists the MIDI channel of each instrument, and the switch values of its articulations and presets. For example,
    /// "1[sus:24 stac:25]" is an instrument on channel 1 with two articulations.
    std::string listInstruments() const
    {
        std::string text;
        for (const auto& each : model.instruments.snapshot())
            text +=
                (text.empty() ? "" : " ") + std::to_string(each->midiChannel.get()) + "[" + listChildren(*each) + "]";
        return text;
    }

    std::string hear(int channel = 1) { return listHeard(play(60, channel)[0]); }

    void chooseFromMenu(int row, const juce::String& item)
    {
        click(onRow(row), rightButton);
        chooseMenuItem(item);
    }

    void dragRow(int row, const Spot& to)
    {
        drag(onRow(row), to);
        waitForRows();
    }

    /// Drags an object with this description onto the list, as if the user dragged it from a page of the library.
    void dropDescription(const juce::MemoryBlock& description, const Spot& to)
    {
        struct Source : juce::Component
        {
            void mouseDrag(const juce::MouseEvent&) override
            {
                Sampler::startDrag(*this, description, Sampler::makeDragLabelImage("Library"));
            }
            juce::MemoryBlock description;
        } source;
        source.description = description;
        source.setBounds(500, 300, 40, 20);
        find<Sampler::QvSamplerView>().addAndMakeVisible(source);
        drag(source, to);
        waitForRows();
    }

    void dropInstrument(const Spot& to) { dropDescription(Sampler::describeDrag(&inLibrary()), to); }

    void dropEntries(const std::vector<std::string>& ids, const Spot& to)
    {
        auto& source = inLibrary();
        Sampler::LibraryEntries entries;
        for (const auto& id : ids)
            if (const auto index = source.articulations.indexOf(source.tryGetArticulationWithId(id).get()))
                entries.articulations.append(static_cast<int>(*index));
            else
                entries.presets.append(id == "pm" ? 0 : 99);
        dropDescription(Sampler::describeDrag(&source, entries), to);
    }

    std::vector<std::string> paths;
};

} // namespace test
