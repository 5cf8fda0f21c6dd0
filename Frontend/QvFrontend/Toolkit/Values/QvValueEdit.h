// The editor of one integer setting: a title, a divider, the value as text to type into, and two arrows.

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
    /// The title's. Negative: 0.9 of the editor's height.
    float fontHeight = 18.0f;
    /// Negative: the editor's height less 5. Zero: the normal font's.
    float valueFontHeight = 18.0f;
    float valueTextBottomMargin = 0.0f;
    /// The value is painted, can't be typed, and its changes are told to nobody.
    bool noValueLabel = false;
    bool drawBottomLine = false;
    bool centreDivider = false;
    int arrowsRightMargin = 4;
    /// -1 for 7.
    int arrowsWidth = -1;
    /// -1 for the editor's height less 2.
    int arrowsHeight = -1;
};

class QvValueEdit : public ValueWidget, public juce::SettableTooltipClient, private QvIncDecButtons::Listener
{
public:
    using ValueType = Sampler::ValueType;

    /// The range holds for the arrows and for typing; a controller's begins at -1, for none. The value begins as 0.
    QvValueEdit(const juce::String& titleAndName, ValueType type, int minValue, int maxValue,
                const ValueEditStyle& editStyle);

    /// Also a value outside the range is kept and shown.
    void changeValue(int newValue, bool silent);
    void setValue(int newValue) { changeValue(newValue, true); }
    int getValue() const { return value; }
    void setValueType(ValueType type);

    /// What one click on an arrow adds to this many milliseconds.
    static int getMsValueStep(int milliseconds);

    void setTitle(const std::string& newTitle) { restyle(title, juce::String(newTitle)); }
    void setColour(juce::Colour colour) { restyle(style.backgroundColour, colour); }
    void setFontHeight(float height) { restyle(style.fontHeight, height); }
    void setTextLeftMargin(float margin) { restyle(style.textLeftMargin, margin); }
    void setValueTextBottomMargin(float margin) { restyle(style.valueTextBottomMargin, margin); }
    /// A negative coordinate is worked out from the title.
    void setValueLabelPosition(int x, int y) { restyle(valueLabelPosition, juce::Point(x, y)); }
    void setTitleJustification(juce::Justification justification);
    /// The divider stands after the title, else in the middle, else at `x`.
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
