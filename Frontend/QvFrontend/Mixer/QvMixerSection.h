// A section of the mixer page. It contains either the strips of one instrument, or a single strip that controls all
// microphone positions with the same name.

#pragma once

#include "QvFrontend/Mixer/Strips/QvMixerFXItem.h"
#include "QvFrontend/Mixer/Strips/QvMixerItem.h"

namespace Sampler
{

/// The main strip is always visible. If the user expands the section, the strips of the effect buses appear to its
/// right, followed by the strips of the microphone positions.
class QvMixerSection : public juce::Component
{
public:
    QvMixerSection();

    void setSubItemsVisible(bool visible);

    // Set the number of strips for microphone positions (sub-items) and for effect buses (FX items). Strips are added
    // or removed at the end.
    void setSubItemsCount(std::size_t count);
    void setFXItemsCount(std::size_t count);
    std::size_t getSubItemsCount() const { return subItems.size(); }
    std::size_t getFXItemsCount() const { return fxItems.size(); }
    QvMixerItem& getSubItemAt(std::size_t index) const { return *subItems.at(index); }
    QvMixerFXItem& getFXItemAt(std::size_t index) const { return *fxItems.at(index); }

    int getNaturalWidth() const;
    void resized() override;

    QvMixerItem mainItem;

private:
    template <typename Strip>
    void setCount(std::vector<std::unique_ptr<Strip>>& strips, std::size_t count);

    bool subItemsVisible = false;
    std::vector<std::unique_ptr<QvMixerItem>> subItems;
    std::vector<std::unique_ptr<QvMixerFXItem>> fxItems;
};

} // namespace Sampler
