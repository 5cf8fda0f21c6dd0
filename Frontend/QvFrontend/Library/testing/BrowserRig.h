// For the tests of the library page and the search page: an editor over an empty library, and ways to fill it.

#pragma once

#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Processing/Preloading/QvPreloaderModel.h"
#include "QvFrontend/ArticulationMap/QvArticulationMapItemsView.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewItemComponent.h"
#include "QvFrontend/Library/QvLibrarySeriesView.h"
#include "testing/EditorRig.h"

namespace test
{

struct BrowserRig : EditorRig
{
    using Tile = Sampler::QvLibraryCollectionView;
    using Row = Sampler::QvLibraryInstrumentsViewTreeViewItemComponent;

    explicit BrowserRig(EditorOptions options = {}) : EditorRig(options)
    {
        library.reset();
        library.saveToFileAndIndex();
        // So that files can be taken away without a worker missing them.
        model.getPreloader().preloadTime.set(0.0);
    }

    /// Writes `tone` below `drive`, and imports it.
    void install(content::Packaging packaging = content::Packaging::plain)
    {
        library.importMicPositionFiles(content::writeTestTone(drive, packaging, tone));
        settle();
    }

    /// Gives `tone` the articulations "Art 0", "Art 1" and so on, and no preset.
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

    /// An entry without files. Each name is an id and a title.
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

    /// Opens the list of the first tile, and then its first row.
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

    /// "title: text" for each.
    std::vector<std::string> listReports() const
    {
        std::vector<std::string> lines;
        for (const auto& message : reports.messages())
            lines.push_back(message.title + ": " + message.text);
        return lines;
    }

    /// The ids of each loaded instrument's children.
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

    /// The names of the showing buttons below that component that are on.
    static std::vector<std::string> listSelected(juce::Component& parent)
    {
        std::vector<std::string> names;
        for (auto* button : findAllIn<juce::Button>(parent))
            if (button->getToggleState())
                names.push_back(button->getName().toStdString());
        return names;
    }

    /// Onto the empty space below the map's rows.
    void dragToMap(const Spot& from)
    {
        auto& map = find<Sampler::QvArticulationMapItemsView>();
        drag(from, {map, map.getWidth() / 2, map.getHeight() - 30});
    }

    Sampler::QvLibraryModel& library = model.getLibraryModel();
    const std::filesystem::path drive = folder.path() / "drive";
};

} // namespace test
