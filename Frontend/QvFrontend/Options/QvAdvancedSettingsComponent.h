// The panel that the "Advanced Settings" button opens. It shows the version, the caches and the latency of the engine,
// and the addresses of the web shop.

#pragma once

#include "QvFrontend/Toolkit/Look/ButtonLooks.h"
#include "QvFrontend/Toolkit/Widgets/DialogButton.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvAdvancedSettingsComponent : public SelfStyled<juce::Component, QvRoundCheckBoxLF, OwnLook::notInstalled>
{
public:
    QvAdvancedSettingsComponent();

    /// The addresses of the web shop are only visible if `showShopSettings` is true.
    void initialise(int width, int height, bool showShopSettings);

    void paint(juce::Graphics& g) override;
    void resized() override;

    QvLabel versionLabel{"Version Label", "0.0.1"};
    juce::ToggleButton disableExpressionCCToggle{"Disable Expression CC"};
    QvLabel startPageURLEdit{"StartPageURLEdit"}, webServiceBaseURLEdit{"WebServiceBaseURLEdit"};
    QvLabel approvedJavascriptBaseURLEdit{"ApprovedJavascriptBaseURLEdit"};
    juce::Slider prefetchSpinbox, latencySpinbox, readerCachePageCountSpinbox, sampleCachePageCountSpinbox;
    /// The page size is 2 to the power of this value.
    juce::Slider readerCachePageSizeSpinbox;
    QvLabel readerCachePageSizeValueLabel{"readerCachePageSizeValueLabel", " bytes"};
    DialogButton closeButton{"Close"};

    // QvOptionsController connects these two buttons with their settings, but the panel doesn't show them.
    juce::ToggleButton useDefaultVariationCCToggle{"Use articulation's default variation CC"};
    juce::ToggleButton lockPreloadedPagesToggle;

private:
    void addLabel(QvLabel& label, QvColours colour);
    void addSpinbox(juce::Slider& box, const juce::String& suffix, double minimum, double maximum, double step);
    bool showsShopSettings() const { return startPageURLEdit.isVisible(); }
};

} // namespace Sampler
