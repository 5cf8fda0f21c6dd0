// A list of names that the user can switch on and off. Each row shows "on" or "off" on the right.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

/// To switch a row, the user clicks it. The Return key switches the selected row, which is the last one that the user
/// has clicked or reached with the arrow keys. The list doesn't highlight this row.
class SwitchListBox : public juce::ListBox, protected juce::ListBoxModel
{
public:
    struct Row
    {
        juce::String text;
        bool isOn;

        bool operator==(const Row&) const = default;
    };

    const std::vector<Row>& getRows() const { return rows; }

    int getNumRows() override { return static_cast<int>(rows.size()); }
    void paint(juce::Graphics& g) override;

protected:
    struct Colours
    {
        juce::Colour background, text, on, off, noItemsText;
    };

    SwitchListBox(juce::String noItemsText, Colours listColours);
    ~SwitchListBox() override;

    /// Repaints the list only if the rows have changed.
    void setRows(std::vector<Row> newRows);
    /// Does nothing if there is no row with this index.
    void switchRow(int row);

private:
    virtual void flipEnablement(int row) = 0;

    void paintListBoxItem(int row, juce::Graphics& g, int width, int height, bool isSelected) override;
    void listBoxItemClicked(int row, const juce::MouseEvent&) override { switchRow(row); }
    void returnKeyPressed(int row) override { switchRow(row); }

    const juce::String noItemsMessage;
    const Colours colours;
    std::vector<Row> rows;
};

} // namespace Sampler
