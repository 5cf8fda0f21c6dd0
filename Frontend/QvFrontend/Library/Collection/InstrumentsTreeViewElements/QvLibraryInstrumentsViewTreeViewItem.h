// A row in the instrument list of the library page. It is either the hidden root, a folder or an instrument.

#pragma once

#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewItemComponent.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsViewTreeViewSubItem.h"

namespace Sampler
{

class MicPositionDeletion;
class QvSamplerModel;

/// The row of a folder can only be opened and closed. In the row of an instrument, the user can also select and load
/// articulations, and drag the instrument to the articulation map. These additional functions do nothing after the
/// instrument has been removed from the library.
class QvLibraryInstrumentsViewTreeViewItem final : public juce::TreeViewItem,
                                                   private QvLibraryInstrumentsViewTreeViewSubItemComponent::Listener,
                                                   private QvLibraryInstrumentsViewTreeViewItemComponent::Listener
{
public:
    explicit QvLibraryInstrumentsViewTreeViewItem(const juce::String& folderName) : name(folderName) {}
    /// `samplerModel` and `micPositionDeletion` must outlive the row.
    QvLibraryInstrumentsViewTreeViewItem(QvLibraryInstrumentModel& shown, QvSamplerModel& samplerModel,
                                         MicPositionDeletion& micPositionDeletion, int numberInParent);

    bool mightContainSubItems() override { return true; }
    /// Returns the name of the folder, or the ID of the instrument.
    juce::String getUniqueName() const override { return name; }
    int getItemHeight() const override;
    std::unique_ptr<juce::Component> createItemComponent() override;
    void paintItem(juce::Graphics& g, int width, int height) override;
    void paintOpenCloseButton(juce::Graphics& g, const juce::Rectangle<float>& area, juce::Colour background,
                              bool isMouseOver) override;
    void itemOpennessChanged(bool) override { setPanelLineCount(0); }
    void itemClicked(const juce::MouseEvent& event) override;
    void itemDoubleClicked(const juce::MouseEvent&) override {}
    /// juce::TreeView calls this only for rows without a component. These are folders, and instruments that have been
    /// removed from the library. No drop target accepts the result. In all other rows, the component starts the drag,
    /// see describeItemDrag().
    juce::var getDragSourceDescription() override;

private:
    using RowComponent = QvLibraryInstrumentsViewTreeViewItemComponent;

    bool isFolder() const { return sampler == nullptr; }

    void entryWasDoubleClicked(const EntryIds& ids) override;
    void articulationWasSelected(const std::string& title) override;
    void polyMapPresetWasSelected(const std::string& title) override;

    void itemComponentWasClicked(juce::ModifierKeys modifiers) override;
    void itemComponentWasDoubleClicked() override;
    bool chipWasClicked(const RowComponent::Chip& chip, const juce::MouseEvent& event) override;
    juce::MemoryBlock describeItemDrag() override;
    int getPanelLineCount() const override { return panelLineCount; }
    void setPanelLineCount(int lines) override;

    const juce::String name;
    const int number = -1;
    const std::weak_ptr<QvLibraryInstrumentModel> instrument;
    QvSamplerModel* const sampler = nullptr;
    MicPositionDeletion* const deletion = nullptr;
    int panelLineCount = 0;
};

} // namespace Sampler
