/*
 * Lays out and draws the options dialog of a collection. The dialog has two independent states:
 * whether all locations are unfolded, and whether it asks to confirm a deletion. reset() sets the
 * first one and ends the question, and askForConfirmation() turns both into the visibility of the
 * children. paint() reads the state back from the confirmation label. The texts from
 * setCollection() are only stored, so they must be set before the question appears.
 */
#include "QvFrontend/Library/QvDialogWindowOptionsComponent.h"

#include "QvFrontend/Toolkit/Look/TextLine.h"

namespace Sampler
{
namespace
{

constexpr int textLineHeight = 20;
constexpr auto pathFont = QvFont::small;

} // namespace

void QvDialogWindowOptionsComponentAllPathLabels::setPaths(const juce::StringArray& newPaths)
{
    paths = newPaths;
    const auto font = QvLookAndFeel::getQvFont(pathFont);
    int width = 0;
    // The extra pixel keeps the longest line from being as wide as the component to the last
    // pixel. Without paths the size becomes 0 x 0, and three paths give a height of 60.
    for (const auto& path : paths)
        width = std::max(width, font.getStringWidth(path) + 1);
    setBounds(0, 0, width, textLineHeight * paths.size());
    repaint();
}

void QvDialogWindowOptionsComponentAllPathLabels::paint(juce::Graphics& g)
{
    auto area = getLocalBounds();
    for (const auto& path : paths)
        drawTextLine(g, path, pathFont, juce::Colours::black, area.removeFromTop(textLineHeight));
}

QvDialogWindowOptionsComponent::QvDialogWindowOptionsComponent()
{
    unfoldButton.setButtonText({});
    for (const int id : {juce::TextButton::buttonColourId, juce::TextButton::buttonOnColourId})
        unfoldButton.setColour(id, juce::Colours::transparentBlack);
    for (auto* label : {&locationLabel, &confirmLabel, &samplesLabel})
        label->setColour(juce::Label::textColourId, juce::Colours::black);
    for (auto* label : {&confirmLabel, &samplesLabel})
        label->setQvFont(QvFont::small);
    // With false, the viewport doesn't delete the list, which is a member of this class.
    viewport.setViewedComponent(&pathList, false);

    for (auto* child :
         std::initializer_list<Component*>{&unfoldButton, &deleteButton, &removeButton, &locationLabel, &closeButton,
                                           &confirmButton, &abortButton, &confirmLabel, &samplesLabel, &viewport})
        addAndMakeVisible(child);
    deleteButton.onClick = [this] { askForConfirmation(true); };
    abortButton.onClick = [this] { askForConfirmation(false); };
    reset(false);
}

void QvDialogWindowOptionsComponent::setLocations(const juce::String& mainFolder, const juce::StringArray& allFolders)
{
    locationLabel.setText(mainFolder + "...", juce::dontSendNotification);
    pathList.setPaths(allFolders);
}

void QvDialogWindowOptionsComponent::setCollection(const juce::String& title, bool samplesWillStay)
{
    collectionTitle = title;
    samplesStay = samplesWillStay;
}

void QvDialogWindowOptionsComponent::reset(bool showAllLocations)
{
    unfolded = showAllLocations;
    // Both heights leave the buttons at the same distance from the bottom, because resized()
    // measures them from there. The additional 280 pixels go to the list of paths.
    setSize(380, unfolded ? 520 : 240);
    askForConfirmation(false);
}

void QvDialogWindowOptionsComponent::askForConfirmation(bool shouldAsk)
{
    for (auto* child : std::initializer_list<Component*>{&confirmButton, &abortButton, &confirmLabel})
        child->setVisible(shouldAsk);
    // The note about the samples needs both conditions, so it never appears outside of the
    // question.
    samplesLabel.setVisible(shouldAsk && samplesStay);
    for (auto* button : {&deleteButton, &removeButton})
        button->setVisible(!shouldAsk);
    // At most one of the label and the list is visible, because they start at the same place.
    // While the question is shown, both are hidden.
    locationLabel.setVisible(!shouldAsk && !unfolded);
    viewport.setVisible(!shouldAsk && unfolded);
    repaint();
}

void QvDialogWindowOptionsComponent::resized()
{
    // At a width of 380, the line goes from 25 to 355. The buttons are at y = 120 when folded and
    // at y = 400 when unfolded, so the list, which ends at 360, stays above them.
    const juce::Rectangle leftButton(25, getHeight() - 120, 150, 20), line(25, 60, getWidth() - 50, textLineHeight);
    removeButton.setBounds(leftButton);
    deleteButton.setBounds(leftButton.withRightX(line.getRight()));
    // Place "Yes, Delete" on the left, and not where "Delete From Disk" was. Otherwise, a double click on "Delete From
    // Disk" would delete the collection without a confirmation.
    confirmButton.setBounds(leftButton);
    abortButton.setBounds(deleteButton.getBounds());
    // The button ends 60 pixels above the bottom, which keeps it out of the 50 pixels that the
    // window cuts off.
    closeButton.setBounds(getWidth() - 85, getHeight() - 80, 60, 20);
    locationLabel.setBounds(line);
    confirmLabel.setBounds(line.withRight(getWidth()));
    samplesLabel.setBounds(confirmLabel.getBounds().translated(0, textLineHeight));
    viewport.setBounds(line.withHeight(300));
    unfoldButton.setBounds(juce::Rectangle(12, 12).withCentre({getWidth() - 10, line.getBottom() - 5}));
}

void QvDialogWindowOptionsComponent::paint(juce::Graphics& g)
{
    g.fillAll(QvLookAndFeel::getQvColour(QvColours::light));
    drawTextLine(g, "Options", QvFont::large, juce::Colours::black, {25, 18, 100, 26});
    if (confirmLabel.isVisible())
    {
        // The title of the collection takes the place of "Location:", and the arrow isn't drawn,
        // because the unfold button does nothing useful during the question.
        drawTextLine(g, collectionTitle, QvFont::large, juce::Colours::black, {25, 40, getWidth() - 50, 26});
        return;
    }
    drawTextLine(g, "Location:", QvFont::large, juce::Colours::black, {25, 40, 100, 26});

    const auto marker = unfoldButton.getBounds().toFloat().withSizeKeepingCentre(5, 5);
    juce::Path arrow;
    arrow.addTriangle(marker.getTopLeft(), marker.getTopRight(), {marker.getCentreX(), marker.getBottom()});
    g.setColour(juce::Colour(0xff8b8b8b));
    g.fillPath(arrow);
}

} // namespace Sampler
