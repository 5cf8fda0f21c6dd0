#include "QvFrontend/HeaderBar/QvHeaderBarView.h"

#include "QvFrontend/HeaderBar/MaximisedWindow.h"

namespace Sampler
{
namespace
{

constexpr int loadItemId = 1, saveItemId = 2;

void setWindowButtonImages(juce::ImageButton& button, Asset normal, Asset bright)
{
    setImages(button, {normal, bright, bright, {}, juce::Colour(0x10ffffff)});
}

} // namespace

QvHeaderBarView::QvHeaderBarView() : SelfStyled("HeaderBar")
{
    const auto light = getQvColour(QvColours::light);
    getOwnLook().setColour(juce::PopupMenu::backgroundColourId, light);
    getOwnLook().setColour(juce::PopupMenu::textColourId, juce::Colours::black);
    getOwnLook().setColour(juce::PopupMenu::headerTextColourId, juce::Colours::black);

    logo.addMouseListener(this, false);
    instanceNameLabel.setJustificationType(juce::Justification::centred);
    instanceNameLabel.setEditable(true);
    instanceNameLabel.setColour(juce::Label::textColourId, light);
    userNameButton.setColour(juce::TextButton::textColourOffId, juce::Colours::white);
    userNameButton.setQvFont(QvFont::large);
    userNameButton.setButtonText({});
    for (const auto& [button, image] : {std::pair{&userButton, Asset::userSymbol},
                                        {&instanceMenuButton, Asset::saveLoadButton},
                                        {&panicButton, Asset::panicButton}})
        setImages(*button, {image, image, image, light, light});
    instanceMenuButton.onClick = [this] { showInstanceMenu(); };

    for (auto* child : std::initializer_list<Component*>{&logo, &outputMeter, &loadDisplay, &voicesRam,
                                                         &instanceNameLabel, &userButton, &instanceMenuButton,
                                                         &panicButton, &userNameButton, &tuneTempoSearch})
        addAndMakeVisible(child);
    setUpWindowButtons();
}

void QvHeaderBarView::setUpWindowButtons()
{
    setWindowButtonImages(minimiseButton, Asset::minimizeOffWin, Asset::minimizeOnWin);
    setWindowButtonImages(closeButton, Asset::closeOffWin, Asset::closeOnWin);
    minimiseButton.onClick = [this]
    {
        if (auto* window = getStandaloneWindow())
            window->setMinimised(true);
    };
    maximiseButton.onClick = [this] { toggleMaximised(); };
    closeButton.onClick = [this]
    {
        if (auto* window = getStandaloneWindow())
            window->handleUserClosingWindow();
    };
    for (auto* button : {&minimiseButton, &maximiseButton, &closeButton})
        addChildComponent(button);
}

void QvHeaderBarView::setStandalone(bool standalone)
{
    isStandalone = standalone;
    for (auto* button : {&minimiseButton, &maximiseButton, &closeButton})
        button->setVisible(standalone);
}

void QvHeaderBarView::showInstanceName(const juce::String& name)
{
    constexpr float widest = 236;
    const auto font = getQvFont(QvFont::title);
    instanceNameLabel.setFont(
        font.withHeight(font.getHeight() * widest / std::max(widest, font.getStringWidthFloat(name))));
    instanceNameLabel.setText(name, juce::dontSendNotification);
}

void QvHeaderBarView::showInstanceMenu()
{
    juce::PopupMenu menu;
    menu.setLookAndFeel(&getOwnLook());
    menu.addSectionHeader("Instance:");
    menu.addItem(loadItemId, "\tLoad");
    menu.addItem(saveItemId, "\tSave");
    instanceMenu = showMenu(menu, juce::PopupMenu::Options().withTargetComponent(instanceMenuButton),
                            [this](int itemId) { saveLoadPopupMenuClicked(itemId); });
}

void QvHeaderBarView::saveLoadPopupMenuClicked(int itemId)
{
    if (itemId == loadItemId)
        openButton.triggerClick();
    else if (itemId == saveItemId)
        saveButton.triggerClick();
}

juce::ComponentPeer* QvHeaderBarView::getStandaloneWindow() const
{
    return isStandalone ? getPeer() : nullptr;
}

void QvHeaderBarView::toggleMaximised()
{
    if (const auto* window = getStandaloneWindow())
        setMaximised(*window, !isMaximised(*window));
}

void QvHeaderBarView::updateMaximiseButton()
{
    if (const auto* window = getStandaloneWindow(); window != nullptr && isMaximised(*window))
        setWindowButtonImages(maximiseButton, Asset::backtonormalOff, Asset::backtonormalOn);
    else
        setWindowButtonImages(maximiseButton, Asset::maximiseOffWin, Asset::maximiseOnWin);
}

void QvHeaderBarView::mouseDown(const juce::MouseEvent& event)
{
    if (auto* window = getStandaloneWindow())
        windowDragger.startDraggingComponent(&window->getComponent(), event);
}

void QvHeaderBarView::mouseDrag(const juce::MouseEvent& event)
{
    if (auto* window = getStandaloneWindow(); window != nullptr && !isMaximised(*window))
        windowDragger.dragComponent(&window->getComponent(), event, nullptr);
}

void QvHeaderBarView::mouseUp(const juce::MouseEvent& event)
{
    if (event.eventComponent == &logo && !event.source.hasMovedSignificantlySincePressed() && onLogoClicked)
        onLogoClicked();
}

void QvHeaderBarView::paint(juce::Graphics& graphics)
{
    graphics.fillAll(getQvColour(QvColours::darkPanel));
    graphics.setColour(juce::Colour(0xff272727));
    graphics.fillRect(getLocalBounds().removeFromBottom(1));
}

void QvHeaderBarView::resized()
{
    const int width = getWidth(), height = getHeight();
    const int upperRow = height / 2 - 13, lowerRow = height / 2 + 18;
    const auto place = [](Component& child, int x, int centreY, int childWidth, int childHeight)
    { child.setBounds(x, centreY - childHeight / 2, childWidth, childHeight); };

    place(logo, 19, height / 2 + 14, 159, height);
    tuneTempoSearch.setBounds(logo.getRight() + 49, 14, 166, height - 23);

    place(loadDisplay, width - 129, lowerRow, 70, 24);
    place(voicesRam, loadDisplay.getX() - 116, lowerRow, 105, 24);
    place(userButton, voicesRam.getX(), upperRow, 17, 19);
    place(userNameButton, userButton.getRight() + 11, upperRow, width - 110 - userButton.getRight(), 19);
    place(instanceMenuButton, userButton.getX() - 38, upperRow + 1, 19, 19);
    place(panicButton, instanceMenuButton.getX() - 1, lowerRow, 18, 18);
    place(outputMeter, panicButton.getX() - 88, lowerRow, 71, 15);
    place(instanceNameLabel, tuneTempoSearch.getRight(), lowerRow, outputMeter.getX() - tuneTempoSearch.getRight(), 24);

    auto corner = getLocalBounds().withHeight(27);
    for (auto* button : {&closeButton, &maximiseButton, &minimiseButton})
        button->setBounds(corner.removeFromRight(39));
    updateMaximiseButton();
}

} // namespace Sampler
