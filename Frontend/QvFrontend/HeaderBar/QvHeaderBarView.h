// The bar at the top of the player. In the stand-alone application, it also replaces the title bar of the window.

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

    /// In the stand-alone application, shows the buttons of the window, and lets the user move and maximise the window
    /// with this bar. In a plug-in, the window belongs to the host, so the bar doesn't change it.
    void setStandalone(bool standalone);
    /// If the name is too long for the label, uses a smaller font.
    void showInstanceName(const juce::String& name);

    void paint(juce::Graphics& graphics) override;
    void resized() override;
    // These functions also receive the mouse events of the logo.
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
    /// These buttons are never visible. The items "Load" and "Save" of the instance menu trigger them.
    juce::TextButton saveButton{"SaveButton"}, openButton{"OpenButton"};
    juce::ImageButton minimiseButton{"Minimise"}, maximiseButton{"Maximise"}, closeButton{"Close Window"};

private:
    void setUpWindowButtons();
    void showInstanceMenu();
    void saveLoadPopupMenuClicked(int itemId);
    /// Returns null in a plug-in, because the window belongs to the host.
    juce::ComponentPeer* getStandaloneWindow() const;
    void toggleMaximised();
    void updateMaximiseButton();

    bool isStandalone = false;
    juce::ComponentDragger windowDragger;
    Asking instanceMenu;
};

} // namespace Sampler
