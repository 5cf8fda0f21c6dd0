#include "QvFrontend/Toolkit/Values/QvValueEdit.h"

namespace Sampler
{
namespace
{

juce::Font getTitleFont(float height)
{
    return QvLookAndFeel::getQvFont(QvFont::large).withHeight(height);
}

} // namespace

QvValueEdit::QvValueEdit(const juce::String& titleAndName, ValueType type, int minValue, int maxValue,
                         const ValueEditStyle& editStyle)
    : style(editStyle),
      title(titleAndName),
      valueType(type),
      arrows(juce::Colours::transparentBlack, type == ValueType::CC_NAME ? -1 : minValue, maxValue)
{
    setName(titleAndName);
    if (!style.noValueLabel)
        makeValueLabel();
    addAndMakeVisible(arrows);
    arrows.addListener(this);
    setValue(0);
}

void QvValueEdit::changeValue(int newValue, bool silent)
{
    value = newValue;
    arrows.setValue(value);
    repaint();
    if (!valueLabel)
        return;

    const bool isNoController = valueType == ValueType::CC_NAME && value == -1;
    valueLabel->setText(isNoController ? "- - -" : formatValue(valueType, value), juce::dontSendNotification);
    if (!silent)
        notifyListeners();
}

void QvValueEdit::setValueType(ValueType type)
{
    valueType = type;
    setValue(value);
}

int QvValueEdit::getMsValueStep(int milliseconds)
{
    static constexpr std::pair<int, int> steps[]{{10000, 1000}, {2500, 500}, {1000, 250}, {500, 100},
                                                 {100, 25},     {50, 10},    {10, 5}};
    for (const auto& [from, step] : steps)
        if (milliseconds >= from)
            return step;
    return 1;
}

void QvValueEdit::setTitleJustification(juce::Justification justification)
{
    if (valueLabel)
        valueLabel->setJustificationType(justification);
    restyle(titleJustification, justification);
}

void QvValueEdit::setMiddleBarPosition(bool afterTitle, bool centred, int x)
{
    style.centreDivider = !afterTitle && centred;
    restyle(middleBarPosition, afterTitle || centred ? -1 : x);
}

void QvValueEdit::setTooltip(const juce::String& text)
{
    SettableTooltipClient::setTooltip(text);
    if (valueLabel)
        valueLabel->setTooltip(text);
}

void QvValueEdit::paint(juce::Graphics& g)
{
    const auto width = static_cast<float>(getWidth()), height = static_cast<float>(getHeight());
    const auto font = getTitleFont(style.fontHeight < 0.0f ? 0.9f * height : style.fontHeight);
    const float titleWidth = font.getStringWidthFloat(title);

    g.fillAll(style.backgroundColour);
    g.setFont(font);
    g.setColour(juce::Colour(0xfff0f0f0));
    g.drawText(title, juce::Rectangle(style.textLeftMargin, 0.1f * height, titleWidth, 0.9f * height),
               titleJustification);

    const float dividerX = getDividerX(titleWidth);
    g.setColour(style.backgroundColour.brighter(0.1f));
    g.drawLine(dividerX, 0.0f, dividerX, height, 1.5f);
    if (style.drawBottomLine)
        g.drawLine(0.0f, height - 1.0f, width, height - 1.0f);

    if (!valueLabel)
    {
        const juce::String text = formatValue(valueType, value);
        g.setColour(juce::Colour(0xffc9c9c9));
        g.drawText(text, juce::Rectangle(titleWidth + 14.0f, 2.0f, font.getStringWidthFloat(text), font.getHeight()),
                   juce::Justification::bottomLeft);
    }
}

void QvValueEdit::resized()
{
    if (valueLabel)
    {
        if (style.valueFontHeight < 0.0f)
            valueLabel->setFontHeight(static_cast<float>(getHeight() - 5));
        valueLabel->setBounds(getValueLabelBounds());
    }
    const int width = style.arrowsWidth == -1 ? 7 : style.arrowsWidth;
    const int height = style.arrowsHeight == -1 ? getHeight() - 2 : style.arrowsHeight;
    arrows.setBounds(getWidth() - width - style.arrowsRightMargin, getHeight() / 2 - height / 2, width, height);
}

void QvValueEdit::makeValueLabel()
{
    using juce::Label;
    auto& label = valueLabel.emplace("Values", "");
    label.setEditable(true);
    label.setJustificationType(titleJustification);
    label.setQvFont(QvFont::normal);
    if (style.valueFontHeight > 0.0f)
        label.setFontHeight(style.valueFontHeight);

    for (const int id : {Label::backgroundColourId, Label::outlineColourId, Label::backgroundWhenEditingColourId,
                         Label::outlineWhenEditingColourId})
        label.setColour(id, juce::Colours::transparentBlack);
    for (const int id : {Label::textColourId, Label::textWhenEditingColourId})
        label.setColour(id, QvLookAndFeel::getQvColour(QvColours::light));

    label.onTextChange = [this] { readValueLabel(); };
    addAndMakeVisible(label);
}

void QvValueEdit::readValueLabel()
{
    const auto typed = parseValue(valueType, valueLabel->getText().toStdString());
    changeValue(typed && arrows.limit(*typed) == *typed ? *typed : value, false);
}

void QvValueEdit::onIncDecValueChanged(QvIncDecButtons&, int newValue)
{
    if (valueType == ValueType::MILLISECONDS && newValue != value)
        newValue = arrows.limit(value + (newValue > value ? 1 : -1) * getMsValueStep(value));
    changeValue(newValue, false);
}

juce::Rectangle<int> QvValueEdit::getValueLabelBounds() const
{
    const int width = getWidth(), height = getHeight() - 2;
    const int top = static_cast<int>(0.1f * static_cast<float>(getHeight()) - style.valueTextBottomMargin);
    if (style.centreDivider || middleBarPosition > -1)
    {
        const int dividerX = style.centreDivider ? width / 2 : middleBarPosition;
        return juce::Rectangle(dividerX + 4, top, width - 11, height).withTop(2);
    }

    // This is only an estimate, because paint() may draw the title in another font size.
    const auto titleWidth = static_cast<int>(getTitleFont(static_cast<float>(height)).getStringWidthFloat(title));
    const int x = valueLabelPosition.x, y = valueLabelPosition.y;
    return {x >= 0 ? x : titleWidth + 14, y >= 0 ? y : top, x >= 0 ? width - x : width + 14 - titleWidth, height};
}

float QvValueEdit::getDividerX(float titleWidth) const
{
    if (style.centreDivider)
        return 0.5f * static_cast<float>(getWidth());
    if (middleBarPosition > -1)
        return static_cast<float>(middleBarPosition);
    return valueLabelPosition.x >= 0 ? static_cast<float>(valueLabelPosition.x - 8) : titleWidth + 10.0f;
}

} // namespace Sampler
