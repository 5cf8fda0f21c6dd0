// Shows what is loaded.

#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace Sampler
{

class QvInstrumentListView : public juce::Component
{
public:
    /// An articulation or a poly-map preset.
    struct Technique
    {
        juce::String text;
        bool isActive = false;

        bool operator==(const Technique&) const = default;
    };

    struct Row
    {
        juce::String title, details;
        std::vector<Technique> techniques;

        bool operator==(const Row&) const = default;
    };

    /// Takes the height that the rows need.
    void setRows(std::vector<Row> newRows);
    const std::vector<Row>& getRows() const { return rows; }

    void paint(juce::Graphics& graphics) override;

private:
    std::vector<Row> rows;
};

} // namespace Sampler
