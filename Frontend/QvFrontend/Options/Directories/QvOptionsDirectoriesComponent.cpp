#include "QvFrontend/Options/Directories/QvOptionsDirectoriesComponent.h"

#include "QvFrontend/Toolkit/Dialogs/CentredDialog.h"

namespace Sampler
{

namespace
{

constexpr int rowHeight = 30;

/// If the path is too long for its row, returns only the beginning and the last folder.
juce::String shorten(const juce::String& path)
{
    constexpr float widestPath = 213.7275f, widestHead = 85.491f;
    const auto font = QvLookAndFeel::getQvFont(QvFont::large);
    if (font.getStringWidthFloat(path) <= widestPath)
        return path;

    auto head = path;
    while (font.getStringWidthFloat(head) > widestHead)
        head = head.dropLastCharacters(1);
    return head + " ... " + path.substring(path.lastIndexOfAnyOf("\\/"));
}

} // namespace

struct QvOptionsDirectoriesComponent::Row
{
    explicit Row(const juce::String& path)
        : label(shorten(path), shorten(path)), deleteButton("Delete" + path, "Delete", false, 10, 0, false)
    {
        label.setFontHeight(18);
        deleteButton.setClickingTogglesState(false);
    }

    QvLabel label;
    QvRoundedCornerButton deleteButton;
};

QvOptionsDirectoriesComponent::QvOptionsDirectoriesComponent()
{
    addButton.setButtonText(" +Add new Directory");
    addButton.setQvFont(QvFont::normal);
    addButton.onClick = [this] { openDialog(addDialog); };
    addAndMakeVisible(addButton);
    deleteDialog.addListener(this);
    addDialog.addListener(this);
}

QvOptionsDirectoriesComponent::~QvOptionsDirectoriesComponent() = default;

void QvOptionsDirectoriesComponent::addDirectory(const juce::String& path, bool notify)
{
    if (directories.addIfNotAlreadyThere(path))
    {
        auto* const row = rows.add(std::make_unique<Row>(path));
        row->deleteButton.onClick = [this, row] { askToDelete(rows.indexOf(row)); };
        addAndMakeVisible(row->label);
        addChildComponent(row->deleteButton);
    }
    showRows();
    if (notify)
        notifyListeners();
}

void QvOptionsDirectoriesComponent::removeDirectory(int index)
{
    // Close the dialog that asks before a directory is removed. It refers to the directory by its row, and the rows
    // change now.
    if (deleteDialog.isShowing())
        dismissDialog();
    directories.remove(index);
    rows.remove(index);
    showRows();
    notifyListeners();
}

void QvOptionsDirectoriesComponent::showRows()
{
    for (auto* row : rows)
        row->deleteButton.setVisible(rows.size() > 1);
    resized();
    repaint();
}

void QvOptionsDirectoriesComponent::askToDelete(int index)
{
    auto others = directories;
    others.remove(index);
    deleteDialog.initialise(index, others);
    openDialog(deleteDialog);
}

void QvOptionsDirectoriesComponent::openDialog(juce::Component& content)
{
    dialogWindow.reset();
    dialogWindow = launchCentredDialog(content, *this);
}

void QvOptionsDirectoriesComponent::dismissDialog()
{
    if (dialogWindow)
        dialogWindow->dismiss();
}

void QvOptionsDirectoriesComponent::confirmation(DeleteConfirmationComponent*, bool confirmed, int index,
                                                 const juce::String&, bool)
{
    dismissDialog();
    if (confirmed && index >= 0)
        removeDirectory(index);
}

void QvOptionsDirectoriesComponent::addLibrary(AddLibraryComponent*, bool confirmed, const juce::String& path)
{
    dismissDialog();
    if (confirmed)
        addDirectory(path, true);
}

void QvOptionsDirectoriesComponent::paint(juce::Graphics& g)
{
    const auto table = getLocalBounds().withTrimmedBottom(rowHeight).toFloat();
    const auto divide = static_cast<float>(getLabelColumnWidth());
    g.setColour(juce::Colour(0xff5c452e));
    g.fillRect(table.withRight(divide));
    g.setColour(juce::Colour(0xff232323));
    g.fillRect(table.withLeft(divide));

    g.setColour(juce::Colour(0x1cffffff));
    for (float y = rowHeight - 1; y < table.getBottom(); y += rowHeight)
        g.drawLine(0, y, table.getRight(), y);
    g.drawLine(divide, 0, divide, table.getBottom());
}

void QvOptionsDirectoriesComponent::resized()
{
    const int divide = getLabelColumnWidth();
    juce::Rectangle line(getWidth(), rowHeight);
    for (auto* row : rows)
    {
        row->label.setBounds(line.withRight(divide).withLeft(7));
        row->deleteButton.setBounds(line.withLeft(divide).reduced(5, 9));
        line.translate(0, rowHeight);
    }
    addButton.setBounds(7, line.getY() + 9, 140, 18);
    setSize(getWidth(), line.getBottom());
}

} // namespace Sampler
