// Connects a poly-map preset to its row in the articulation map.

#pragma once

#include "QvFrontend/ArticulationMap/Items/ChildItemController.h"

namespace Sampler
{

class QvPolyMapPresetItemView;

class QvPolyMapPresetItemController : public ChildItemController
{
public:
    class Listener
    {
    public:
        /// Called when the user clicks the row while another instrument is selected. The listener then selects the
        /// instrument of this preset.
        virtual void selectInstrumentPMP() = 0;

    protected:
        ~Listener() = default;
    };

    QvPolyMapPresetItemController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                  QvControllerBubblingNode* parentNode, Listener& owner);

    void bind(QvPolyMapPresetItemView& itemView, std::shared_ptr<QvPolyMapPresetModel> presetModel,
              InstrumentPtr instrumentModel, QvSamplerModel& samplerModel);

    const std::shared_ptr<QvPolyMapPresetModel>& getPolyMapPresetModel() const { return preset; }

    /// The user can replace the preset in this row by dragging another preset of the same instrument from the library
    /// to the row. The drag must contain only one preset. If it also contains articulations, they are added to the
    /// instrument.
    bool isInterestedInLibraryArticulationsDrag(const QvLibraryInstrumentModel& source,
                                                const LibraryEntries& entries) override;
    bool onLibraryArticulationsDropped(const QvLibraryInstrumentModel& source, const LibraryEntries& entries,
                                       int) override;

private:
    void onClick(juce::ModifierKeys modifiers) override;
    void requestRemoval() override { onRemovePolyMapPresetClicked(this); }
    void requestDuplicate() override { onDuplicatePolyMapPresetButtonClicked(this); }
    void purge() override;
    void transpose(int semitones) override;
    void moveKeyRange(KeyRangeEnd end, int keys) override;
    float getPreloadProgress() const override;

    Listener& listener;
    std::shared_ptr<QvPolyMapPresetModel> preset;
};

} // namespace Sampler
