// A row of sections on the mixer page. Each section contains the faders of an instrument, or a fader for all microphone
// positions with the same name.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

#include <span>

namespace Sampler
{

class QvMixerSection;

/// If you add, remove or sort sections, call resized() of the QvMixerViewport that contains this component. The
/// viewport then updates the width of the component.
class QvMixerItemsComponent : public juce::Component
{
public:
    QvMixerItemsComponent();
    ~QvMixerItemsComponent() override;

    void addItem(std::unique_ptr<QvMixerSection> section);
    /// Deletes the section if it is in the row.
    void removeItem(const QvMixerSection* section);
    void clearItems();
    /// Sorts the sections from left to right. Sections that `order` doesn't contain come last.
    void sortItems(std::span<const QvMixerSection* const> order);

    /// Returns the width that all sections need together.
    int getNaturalWidth() const;
    void resized() override;
    void paint(juce::Graphics&) override;

private:
    std::vector<std::unique_ptr<QvMixerSection>> items;
    /// Visible while the row is empty.
    QvLabel hint{"Hint", "To mix an instrument, load it from the \"Library\" page first."};
};

} // namespace Sampler
