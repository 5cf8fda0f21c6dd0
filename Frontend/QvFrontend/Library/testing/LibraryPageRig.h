// An editor with an empty library, and functions to fill it, for tests of the library page and the search page.

#pragma once

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvFrontend/ArticulationMap/QvArticulationMapItemsView.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewItemComponent.h"
#include "QvFrontend/Library/QvLibrarySeriesView.h"
#include "testing/EditorRig.h"

namespace test
{

struct LibraryPageRig : EditorRig
{
    using Tile = Sampler::QvLibraryCollectionView;
    using Row = Sampler::QvLibraryInstrumentsViewTreeViewItemComponent;

    explicit LibraryPageRig(EditorOptions options = {}) : EditorRig(options)
    {
        library.reset();
        library.saveToFileAndIndex();
        // Turn preloading off. Otherwise, it would report errors when a test deletes files.
        model.getPreloader().preloadTime.set(0.0);
    }

    /// Writes the instrument `tone` to the folder `drive`, and imports it.
    void install(content::Packaging packaging = content::Packaging::plain)
    {
        library.importMicPositionFiles(content::writeTestTone(drive, packaging, tone));
        settle();
    }

    /// Gives the instrument `tone` the articulations "Art 0", "Art 1" and so on, and removes its presets.
    void describeArticulations(int count)
    {
        tone.presets.clear();
        tone.articulations.assign(count, content::Articulation(tone.articulations.front()));
        for (int index = 0; auto& articulation : tone.articulations)
        {
            articulation.id = "art" + std::to_string(index);
            articulation.title = "Art " + std::to_string(index++);
        }
    }

    /// Adds an instrument without files to the library. Each name is used as an ID and as a title.
    Sampler::QvLibraryModel::Instrument list(const std::string& seriesName, const std::string& collectionName,
                                             const std::string& instrumentName)
    {
        const auto named = [](auto node, const std::string& name)
        {
            node->id.set(name);
            node->title.set(name);
            return node;
        };
        auto series = library.tryGetSeriesWithId(seriesName);
        series = series ? series : named(library.addSeries(), seriesName);
        auto collection = series->tryGetCollectionWithId(collectionName);
        collection = collection ? collection : named(series->addCollection(), collectionName);
        const auto instrument = named(collection->addInstrument(), instrumentName);
        named(instrument->addMicPosition(), "CLOSE")->installed.set(true);
        return instrument;
    }

    /// Opens the instrument list of the first collection, and then the first instrument in it.
    void openFirstRow()
    {
        click("browseButton");
        click(getTitleOf(find<Row>()));
    }

    static Spot getTitleOf(Row& row) { return {row, 60, 14}; }
    static Spot getChipOf(Row& row, std::size_t index)
    {
        return {row, row.getChipAreas().at(index).getCentre().toInt()};
    }

    /// Returns each reported message in the form "title: text".
    std::vector<std::string> listReports() const
    {
        std::vector<std::string> lines;
        for (const auto& message : reports.messages())
            lines.push_back(message.title + ": " + message.text);
        return lines;
    }

    /// Returns one text for each loaded instrument, with the IDs of its articulations and presets.
    std::vector<std::string> listLoaded() const
    {
        std::vector<std::string> lines;
        for (const auto& instrument : model.instruments.snapshot())
        {
            juce::StringArray ids;
            for (const auto& child : juce::StringArray::fromTokens(juce::String(listChildren(*instrument)), false))
                ids.add(child.upToFirstOccurrenceOf(":", false, false));
            lines.push_back(ids.joinIntoString(" ").toStdString());
        }
        return lines;
    }

    /// Returns the names of all visible buttons in this component that are switched on.
    static std::vector<std::string> listSelected(juce::Component& parent)
    {
        std::vector<std::string> names;
        for (auto* button : findAllIn<juce::Button>(parent))
            if (button->getToggleState())
                names.push_back(button->getName().toStdString());
        return names;
    }

    /// Drags the mouse from `from` to the empty space below the rows of the articulation map.
    void dragToMap(const Spot& from)
    {
        auto& map = find<Sampler::QvArticulationMapItemsView>();
        drag(from, {map, map.getWidth() / 2, map.getHeight() - 30});
    }

    Sampler::QvLibraryModel& library = model.getLibraryModel();
    const std::filesystem::path drive = folder.path() / "drive";
};

} // namespace test
