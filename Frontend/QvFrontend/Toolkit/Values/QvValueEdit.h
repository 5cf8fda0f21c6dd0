// A widget for an integer setting. It shows a title, a divider, the value as editable text, and two arrow buttons.

#pragma once

#include "QvFrontend/Toolkit/Values/QvIncDecButtons.h"
#include "QvFrontend/Toolkit/Values/ValueText.h"
#include "QvFrontend/Toolkit/Values/ValueWidget.h"

namespace Sampler
{

struct ValueEditStyle
{
    juce::Colour backgroundColour;
    float textLeftMargin = 4.0f;
    /// The font height of the title. If it is negative, the font takes up 90 % of the widget's height.
    float fontHeight = 18.0f;
    /// The font height of the value. If it is negative, the font takes up the widget's height minus 5 pixels. If it is
    /// 0, the value uses QvFont::normal.
    float valueFontHeight = 18.0f;
    float valueTextBottomMargin = 0.0f;
    /// If this is true, the value is painted as plain text instead of an editable label. The arrow buttons still change
    /// the value, but the listeners aren't notified.
    bool noValueLabel = false;
    bool drawBottomLine = false;
    bool centreDivider = false;
    int arrowsRightMargin = 4;
    /// -1 selects the default width, 7 pixels.
    int arrowsWidth = -1;
    /// -1 selects the height of the widget minus 2 pixels.
    int arrowsHeight = -1;
};

class QvValueEdit : public ValueWidget, public juce::SettableTooltipClient, private QvIncDecButtons::Listener
{
public:
    using ValueType = Sampler::ValueType;

    /// The range limits what the user can enter. For ValueType::CC_NAME, the lowest value is always -1, which means "no
    /// controller". The initial value is 0.
    QvValueEdit(const juce::String& titleAndName, ValueType type, int minValue, int maxValue,
                const ValueEditStyle& editStyle);

    /// Doesn't limit the value to the range. If `silent` is true, the listeners aren't notified.
    void changeValue(int newValue, bool silent);
    void setValue(int newValue) { changeValue(newValue, true); }
    int getValue() const { return value; }
    void setValueType(ValueType type);

    /// Returns how much a click on an arrow button changes a time of this length. The step is larger for longer times.
    static int getMsValueStep(int milliseconds);

    void setTitle(const std::string& newTitle) { restyle(title, juce::String(newTitle)); }
    void setColour(juce::Colour colour) { restyle(style.backgroundColour, colour); }
    void setFontHeight(float height) { restyle(style.fontHeight, height); }
    void setTextLeftMargin(float margin) { restyle(style.textLeftMargin, margin); }
    void setValueTextBottomMargin(float margin) { restyle(style.valueTextBottomMargin, margin); }
    /// If a coordinate is negative, it is calculated automatically.
    void setValueLabelPosition(int x, int y) { restyle(valueLabelPosition, juce::Point(x, y)); }
    void setTitleJustification(juce::Justification justification);
    /// Sets the position of the divider between the title and the value. If `afterTitle` is true, the divider follows
    /// the title. If only `centred` is true, the divider is in the middle of the widget. If both are false, it is at
    /// `x`.
    void setMiddleBarPosition(bool afterTitle, bool centred, int x);

    void setTooltip(const juce::String& text) override;
    void paint(juce::Graphics& g) override;
    void resized() override;
    void enablementChanged() override { arrows.setVisible(isEnabled()); }

private:
    template <typename Value>
    void restyle(Value& member, const Value& newValue)
    {
        member = newValue;
        resized();
        repaint();
    }

    void makeValueLabel();
    void readValueLabel();
    void onIncDecValueChanged(QvIncDecButtons&, int newValue) override;
    juce::Rectangle<int> getValueLabelBounds() const;
    float getDividerX(float titleWidth) const;

    ValueEditStyle style;
    juce::String title;
    juce::Justification titleJustification = juce::Justification::bottomLeft;
    int middleBarPosition = -1;
    juce::Point<int> valueLabelPosition{-1, -1};
    ValueType valueType;
    int value = 0;
    std::optional<QvLabel> valueLabel;
    QvIncDecButtons arrows;
};

} // namespace Sampler
