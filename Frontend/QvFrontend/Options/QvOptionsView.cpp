#include "QvFrontend/Options/QvOptionsView.h"

#include "QvFrontend/Options/Devices/QvAudioDeviceSelectorComponent.h"

namespace Sampler
{

namespace
{

QvValueEdit makeEdit(const char* title, ValueType type, int minimum, int maximum, juce::Colour colour)
{
    return {title,
            type,
            minimum,
            maximum,
            {.backgroundColour = colour,
             .textLeftMargin = 9,
             .valueTextBottomMargin = 4,
             .drawBottomLine = true,
             .arrowsRightMargin = 9,
             .arrowsHeight = 20}};
}

QvValueEdit makeKeyEdit(const char* title)
{
    return makeEdit(title, ValueType::NOTE_NAME, 0, 127, QvLookAndFeel::getQvColour(QvColours::row));
}

} // namespace

QvOptionsView::QvOptionsView()
    : ksAreaStartLowInstrEdit(makeKeyEdit("KS Area Start (Low  Instr.)")),
      ksAreaStartHighInstrEdit(makeKeyEdit("KS Area Start (High Instr.)")),
      ksAltReleaseEdit(makeKeyEdit("KS Alt Release")),
      ksAutoSustainMuteEdit(makeKeyEdit("KS AutoSustain Mute")),
      dfdPreloadBufferEdit(makeEdit("DFD Preload Buffer", ValueType::MILLISECONDS, 1, 10000, juce::Colour(0xff1d1a1a)))
{
    for (auto* edit : {&ksAreaStartLowInstrEdit, &ksAreaStartHighInstrEdit, &ksAltReleaseEdit, &ksAutoSustainMuteEdit,
                       &dfdPreloadBufferEdit})
    {
        edit->setTitleJustification(juce::Justification::centredLeft);
        edit->setValueLabelPosition(176, 3);
        addAndMakeVisible(edit);
    }
    dfdPreloadBufferEdit.setValueLabelPosition(160, 2);
    addAndMakeVisible(controllerMap);
    addAndMakeVisible(advancedSettingsButton);
    addChildComponent(reloadAllPatchesButton);

    advancedSettingsButton.setToggleState(false, juce::dontSendNotification);
    advancedSettingsButton.onClick = [this] { openAdvancedSettings(); };
    advancedSettingsPanel.closeButton.onClick = [this] { closeAdvancedSettings(); };
}

QvOptionsView::~QvOptionsView() = default;

void QvOptionsView::addAudioDeviceSelector(juce::AudioDeviceManager& deviceManager, QvDeviceOptionsModel& deviceOptions)
{
    audioDeviceSelector = std::make_unique<QvAudioDeviceSelectorComponent>(
        QvAudioDeviceSetupDetails{
            .manager = &deviceManager, .maxOutputChannels = 1024, .useStereoPairs = true, .options = &deviceOptions},
        QvAudioDeviceSelectorComponent::Options{.showMidiInputs = true, .withConfigButton = true});
    // Add the selector behind all other components, because its lower end overlaps the first row below it.
    addAndMakeVisible(*audioDeviceSelector, 0);
    resized();
}

void QvOptionsView::paint(juce::Graphics& g)
{
    g.setColour(QvLookAndFeel::getQvColour(QvColours::light));
    g.setFont(QvLookAndFeel::getQvFont(QvFont::heading));
    g.drawText("Controller Map", 38, getTop() + 73, 200, 25, juce::Justification::centredLeft);
    g.drawText("Key Switches", 419, getTop() + 73, 120, 25, juce::Justification::centredLeft);
}

void QvOptionsView::resized()
{
    if (audioDeviceSelector)
        audioDeviceSelector->setSize(getWidth(), 200);

    const int top = getTop();
    dfdPreloadBufferEdit.setBounds(31, top, 224, 24);
    reloadAllPatchesButton.setBounds(31, top + 29, 110, 20);
    advancedSettingsButton.setBounds(145, top + 29, 110, 20);
    // The map ends at the bottom of the page. If the window is small, the user can scroll the map.
    controllerMap.setBounds(getLocalBounds().withTrimmedTop(top + 102).withX(30).withWidth(294));
    for (int y = top + 102;
         auto* edit : {&ksAreaStartHighInstrEdit, &ksAreaStartLowInstrEdit, &ksAltReleaseEdit, &ksAutoSustainMuteEdit})
        edit->setBounds(410, std::exchange(y, y + 30), 226, 30);
}

void QvOptionsView::openAdvancedSettings()
{
    using Keys = juce::ModifierKeys;
    constexpr int chord = Keys::ctrlModifier | Keys::shiftModifier | Keys::altModifier;
    const bool isExtended = Keys::getCurrentModifiers().withoutMouseButtons().getRawFlags() == chord;
    const auto bounds = getLocalBounds().withSizeKeepingCentre(600, isExtended ? 450 : 300);

    advancedSettingsWindow.reset();
    advancedSettingsPanel.initialise(bounds.getWidth(), bounds.getHeight(), isExtended);
    advancedSettingsWindow = QvDialogWindow::initialiseWindowAndLaunchAsync(
        bounds, advancedSettingsPanel, QvLookAndFeel::getQvColour(QvColours::light), this);
    advancedSettingsWindow->addComponentListener(this);
}

void QvOptionsView::closeAdvancedSettings()
{
    advancedSettingsWindow.reset();
    advancedSettingsButton.setToggleState(false, juce::dontSendNotification);
}

void QvOptionsView::componentVisibilityChanged(juce::Component&)
{
    advancedSettingsButton.setToggleState(false, juce::dontSendNotification);
}

} // namespace Sampler
