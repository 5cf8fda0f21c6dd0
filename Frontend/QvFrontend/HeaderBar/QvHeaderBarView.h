// The strip across the top of the main view. In the stand-alone application it is the window's title bar too.

#pragma once

#include "QvFrontend/HeaderBar/QvAudioMainOutput.h"
#include "QvFrontend/HeaderBar/QvCPUDiskLoad.h"
#include "QvFrontend/HeaderBar/QvLogo.h"
#include "QvFrontend/HeaderBar/QvTuneTempoSearch.h"
#include "QvFrontend/HeaderBar/QvVoicesRam.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"
#include "QvFrontend/Toolkit/Widgets/QvSingleLineButton.h"

namespace Sampler
{

class QvHeaderBarView : public SelfStyled<juce::Component>
{
public:
    QvHeaderBarView();

    /// Shows the window's buttons, and lets the bar move and maximise the window. A host's window is left alone.
    void setStandalone(bool standalone);
    /// A long name is shrunk to fit.
    void showInstanceName(const juce::String& name);

    void paint(juce::Graphics& graphics) override;
    void resized() override;
    // These hear the logo too.
    void mouseDown(const juce::MouseEvent& event) override;
    void mouseDrag(const juce::MouseEvent& event) override;
    void mouseUp(const juce::MouseEvent& event) override;
    void mouseDoubleClick(const juce::MouseEvent&) override { toggleMaximised(); }

    std::function<void()> onLogoClicked;

    QvLogo logo;
    QvAudioMainOutput outputMeter{false};
    QvCPUDiskLoad loadDisplay;
    QvVoicesRam voicesRam;
    QvTuneTempoSearch tuneTempoSearch;
    QvLabel instanceNameLabel{"InstanceName", "Instance 1"};
    juce::ImageButton userButton{"UserButton"}, instanceMenuButton{"InstanceMenuButton"}, panicButton{"PanicButton"};
    QvSingleLineButton userNameButton{"UserAvatarNameButton", false};
    /// Never shown: the instance menu clicks them.
    juce::TextButton saveButton{"SaveButton"}, openButton{"OpenButton"};
    juce::ImageButton minimiseButton{"Minimise"}, maximiseButton{"Maximise"}, closeButton{"Close Window"};

private:
    void setUpWindowButtons();
    void showInstanceMenu();
    void saveLoadPopupMenuClicked(int itemId);
    /// Null in a plug-in.
    juce::ComponentPeer* getOwnWindow() const;
    void toggleMaximised();
    void updateMaximiseButton();

    bool isStandalone = false;
    juce::ComponentDragger windowDragger;
    Asking instanceMenu;
};

} // namespace Sampler
