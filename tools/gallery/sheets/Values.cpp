#include "QvFrontend/Toolkit/Values/QvCurveComponent.h"
#include "QvFrontend/Toolkit/Values/QvKnobWidget.h"
#include "QvFrontend/Toolkit/Values/QvLinearSlider.h"
#include "QvFrontend/Toolkit/Values/QvSmallLevelMeter.h"
#include "QvFrontend/Toolkit/Values/QvValueEdit.h"
#include "Sheet.h"

namespace Sampler::gallery
{
namespace
{

void addValueEdits(Sheet& sheet)
{
    const auto add = [&](const char* caption, const char* title, ValueType type, int value,
                         ValueEditStyle style) -> auto&
    {
        style.backgroundColour = Sheet::getQvColour(QvColours::row);
        auto& edit = sheet.add<QvValueEdit>(caption, 220, 24, title, type, 0, 50000, style);
        edit.setValue(value);
        return edit;
    };
    add("note", "Key", ValueType::NOTE_NAME, 60, {});
    add("milliseconds", "Reset after ", ValueType::MILLISECONDS, 1500, {}).setMiddleBarPosition(false, false, 140);
    add("centred, no controller", " Tempo", ValueType::CC_NAME, -1, {.drawBottomLine = true, .centreDivider = true});
    add("disabled", "Channel", ValueType::NUMBER_PLUS_ONE, 0, {}).setEnabled(false);
    add("without a label", "Count", ValueType::NUMBER, 12, {.noValueLabel = true});
}

void fill(Sheet& sheet)
{
    sheet.section("QvValueEdit");
    addValueEdits(sheet);

    sheet.section("QvKnobWidget and QvLinearSlider");
    sheet.add<QvKnobWidget>("decibels", 93, 78, "Volume", "dB", 6.0, -180.0, 12.0, 0.001)
        .setValue(-6.0, juce::dontSendNotification);
    sheet.add<QvKnobWidget>("no unit", 93, 78, "Width", "", 1.0, -1.0, 0.5, 0.01);
    sheet.add<QvLinearSlider>("slider", 120, 40, "Filter Range", 10.0f, 11.5f, 0.5f)
        .setValue(0.3, juce::dontSendNotification);

    sheet.section("QvSmallLevelMeter");
    for (const bool vertical : {false, true})
        for (const int level : {-90, -30, 0})
            sheet
                .add<QvSmallLevelMeter>(juce::String(level), vertical ? 20 : 100, vertical ? 100 : 10, vertical, -90.0f,
                                        0.0f)
                .setValue(static_cast<float>(level));

    sheet.section("QvCurveComponent");
    sheet.add<QvCurveComponent>("", 380, 270);
}

const SheetEntry entry("values", fill);

} // namespace
} // namespace Sampler::gallery
