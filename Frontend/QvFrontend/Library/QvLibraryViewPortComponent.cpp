#include "QvFrontend/Library/QvLibraryViewPortComponent.h"

#include "QvFrontend/Library/QvLibrarySeriesView.h"
#include "QvFrontend/Toolkit/Images/Assets.h"

namespace Sampler
{

QvLibraryViewPortComponent::QvLibraryViewPortComponent()
{
    importButton.setImages(Assets::createDrawable(Asset::qv_addcollection).get());
    importButton.setAlwaysOnTop(true);
    addAndMakeVisible(importButton);
    hint.setJustificationType(juce::Justification::centred);
    addChildComponent(hint);
    setNewWidth(742);
}

QvLibraryViewPortComponent::~QvLibraryViewPortComponent()
{
    resetSeries();
}

QvLibrarySeriesView& QvLibraryViewPortComponent::addSeries()
{
    auto& row = *rows.emplace_back(std::make_unique<QvLibrarySeriesView>());
    addAndMakeVisible(row);
    resized();
    return row;
}

void QvLibraryViewPortComponent::resetSeries()
{
    const juce::ScopedValueSetter noLayout(isLayingOut, true);
    rows.clear();
}

void QvLibraryViewPortComponent::resized()
{
    if (isLayingOut)
        return;
    const juce::ScopedValueSetter once(isLayingOut, true);

    int y = 0;
    for (const auto& row : rows)
    {
        // Set the width first, because the height that the row needs depends on it.
        row->setSize(getWidth(), row->getHeight());
        // If the instrument list of a row is open, make the row higher than necessary, so that the shadow of the list
        // can cover the next row.
        const int overlap = row->instrumentList.isVisible() ? row->instrumentList.getHeight() : 0;
        row->setBounds(0, y, getWidth(), row->getRequestedHeight() + overlap);
        y += row->getRequestedHeight();
    }
    importButton.setBounds(getWidth() - 110, 18, 105, 23);
    hint.setBounds(0, 50, getWidth(), 50);
    hint.setVisible(rows.empty());
    setSize(getWidth(), std::max(y, 100));
}

} // namespace Sampler
