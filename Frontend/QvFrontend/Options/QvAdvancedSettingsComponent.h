// The panel behind "Advanced Settings": the version, the engine's caches and latency, and the shop's addresses.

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

    /// The shop's addresses are shown only on request.
    void initialise(int width, int height, bool showShopSettings);

    void paint(juce::Graphics& g) override;
    void resized() override;

    QvLabel versionLabel{"Version Label", "0.0.1"};
    juce::ToggleButton disableExpressionCCToggle{"Disable Expression CC"};
    QvLabel startPageURLEdit{"StartPageURLEdit"}, webServiceBaseURLEdit{"WebServiceBaseURLEdit"};
    QvLabel approvedJavascriptBaseURLEdit{"ApprovedJavascriptBaseURLEdit"};
    juce::Slider prefetchSpinbox, latencySpinbox, readerCachePageCountSpinbox, sampleCachePageCountSpinbox;
    /// The exponent of two.
    juce::Slider readerCachePageSizeSpinbox;
    QvLabel readerCachePageSizeValueLabel{"readerCachePageSizeValueLabel", " bytes"};
    DialogButton closeButton{"Close"};

    // These two work, but have no place on the panel.
    juce::ToggleButton useDefaultVariationCCToggle{"Use articulation's default variation CC"};
    juce::ToggleButton lockPreloadedPagesToggle;

private:
    void addLabel(QvLabel& label, QvColours colour);
    void addSpinbox(juce::Slider& box, const juce::String& suffix, double minimum, double maximum, double step);
    bool showsShopSettings() const { return startPageURLEdit.isVisible(); }
};

} // namespace Sampler
