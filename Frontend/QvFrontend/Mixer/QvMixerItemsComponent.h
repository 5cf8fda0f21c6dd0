// A row of the mixer's sections.

#pragma once

#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

#include <span>

namespace Sampler
{

class QvMixerSection;

/// Whoever changes it lays out its viewport afterwards.
class QvMixerItemsComponent : public juce::Component
{
public:
    QvMixerItemsComponent();
    ~QvMixerItemsComponent() override;

    void addItem(std::unique_ptr<QvMixerSection> section);
    /// Destroys the section, if it is in the row.
    void removeItem(const QvMixerSection* section);
    void clearItems();
    /// From left to right. Sections that aren't named come last.
    void sortItems(std::span<const QvMixerSection* const> order);

    /// The sum of the sections' own.
    int getNaturalWidth() const;
    void resized() override;
    void paint(juce::Graphics&) override;

private:
    std::vector<std::unique_ptr<QvMixerSection>> items;
    /// Visible while no instrument is loaded.
    QvLabel hint{"Hint", "To mix an instrument, load it from the \"Library\" page first."};
};

} // namespace Sampler
