#include "QvFrontend/Library/Collection/QvLibrarySelectedCollectionInstrumentsView.h"

#include "Backend/Images/Pictures.h"
#include "QvBackend/Library/Series/ChildLists.h"
#include "QvBackend/Library/Series/QvLibraryCollectionModel.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/MicPositionDeletion.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewItem.h"
#include "QvFrontend/Library/Shared/LibraryDrawing.h"
#include "QvFrontend/Toolkit/Look/TextLine.h"

using namespace Sampler;

namespace
{

using Self = QvLibrarySelectedCollectionInstrumentsView;
using Row = QvLibraryInstrumentsViewTreeViewItem;
using Instruments = std::vector<QvLibraryCollectionModel::Instrument>;

constexpr int minimumTreeHeight = 192;

/// Returns the installed instruments in the order of their rows. They are sorted by their sort index, but instruments
/// of the same folder stay together.
Instruments listInstalled(const QvLibraryCollectionModel& collection)
{
    auto instruments = ChildLists::select(collection.instruments.snapshot(), &QvLibraryInstrumentModel::isInstalled);
    std::ranges::stable_sort(instruments, {}, [](const auto& instrument) { return instrument->sortIndex.get(); });

    for (auto next = instruments.begin(); next != instruments.end();)
        next = std::stable_partition(next + 1, instruments.end(),
                                     [folder = (*next)->folder.get()](const auto& other)
                                     { return other->folder.equals(folder); });
    return instruments;
}

/// Returns the row of the folder with this path. Creates this row and the rows of its parent folders if they don't
/// exist yet.
juce::TreeViewItem& findFolderRow(juce::TreeViewItem& root, const juce::String& path,
                                  std::map<juce::String, juce::TreeViewItem*>& folderRows)
{
    auto names = juce::StringArray::fromTokens(path, "/\\", "");
    names.removeEmptyStrings(true);

    auto* parent = &root;
    for (juce::String key; const auto& name : names)
    {
        auto& row = folderRows[key += "/" + name];
        if (row == nullptr)
            parent->addSubItem(row = new Row(name));
        parent = row;
    }
    return *parent;
}

void openWithAncestors(juce::TreeViewItem* row)
{
    for (; row != nullptr; row = row->getParentItem())
        row->setOpen(true);
}

} // namespace

Self::QvLibrarySelectedCollectionInstrumentsView()
{
    tree.setRootItemVisible(false);
    tree.setMultiSelectEnabled(true);
    tree.setIndentSize(27);
    tree.getViewport()->setScrollBarsShown(false, false);
    addAndMakeVisible(tree);
    getTreeContent().addComponentListener(this);
    setOpaque(true);
    setSize(697, 361);
}

Self::~QvLibrarySelectedCollectionInstrumentsView()
{
    getTreeContent().removeComponentListener(this);
}

void Self::setModel(const QvLibraryCollectionModel& collection, QvSamplerModel& samplerModel,
                    const juce::String& titleToReveal, const juce::XmlElement* openness)
{
    title = collection.title.get();
    subtitle = LibraryDrawing::withoutNull(collection.subtitle.get());
    thumbnail = loadPicture(collection.bigThumbnailFilename.get());
    if (micPositionDeletion == nullptr)
        micPositionDeletion = std::make_unique<MicPositionDeletion>(samplerModel);

    const auto instruments = listInstalled(collection);
    const bool hasFolders = !instruments.empty() && !instruments.front()->folder.equals("");
    // Use a default name if the title is empty. JUCE doesn't store which rows are open if the root has no name.
    auto newRoot = std::make_unique<Row>(title.isNotEmpty() ? title : "Collection");
    std::map<juce::String, juce::TreeViewItem*> folderRows;
    for (const auto& instrument : instruments)
    {
        auto& parent = findFolderRow(*newRoot, hasFolders ? instrument->folder.get() : "", folderRows);
        auto* row = new Row(*instrument, samplerModel, *micPositionDeletion, parent.getNumSubItems() + 1);
        parent.addSubItem(row);
        if (instrument->title.equals(titleToReveal.toStdString()))
            openWithAncestors(row);
    }

    const auto opennessBefore = getOpennessState();
    showRows(std::move(newRoot), openness != nullptr ? openness : opennessBefore.get());
    repaint();
}

void Self::showRows(std::unique_ptr<juce::TreeViewItem> newRoot, const juce::XmlElement* openness)
{
    // Open the rows before the call of setRootItem(), because setRootItem() calculates the height of the tree.
    // fitToRows() needs this height.
    if (openness != nullptr)
        newRoot->restoreOpennessState(*openness);
    tree.setRootItem(newRoot.get());
    root = std::move(newRoot);
    fitToRows();

    if (openness == nullptr)
        return;
    // The first call also restores the selection, and opens the folders of the selected rows. The second call closes
    // these folders again if they were closed before.
    tree.restoreOpennessState(*openness, true);
    root->restoreOpennessState(*openness);
}

void Self::fitToRows()
{
    const int rowsHeight = getTreeContent().getHeight();
    setSize(getWidth(), rowsHeight < minimumTreeHeight ? minimumTreeHeight + 129 : rowsHeight + 125);
    resized();
}

void Self::resized()
{
    tree.setBounds(129, 64, getWidth() - 144, std::max(getTreeContent().getHeight(), minimumTreeHeight));
}

void Self::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::widget));
    LibraryDrawing::drawThumbnail(g, thumbnail, {23, 3}, 183);
    drawTextLine(g, title, QvFont::heading, QvColours::light, {154, 24, getWidth() - 169, 20});
    drawTextLine(g, subtitle, QvFont::large, QvColours::text, {154, 45, getWidth() - 169, 14});
}
