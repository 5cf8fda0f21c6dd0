// Connects an articulation to its row in the articulation map.

#pragma once

#include "QvBackend/ModelTree/KeySet.h"
#include "QvFrontend/ArticulationMap/Items/ChildItemController.h"

namespace Sampler
{

class QvArticulationItemView;

class QvArticulationItemController : public ChildItemController
{
public:
    using ChildItemController::ChildItemController;

    void bind(QvArticulationItemView& itemView, std::shared_ptr<QvArticulationModel> articulationModel,
              InstrumentPtr instrumentModel, QvSamplerModel& samplerModel);

    const std::shared_ptr<QvArticulationModel>& getArticulationModel() const { return articulation; }

    /// If the user drags a single articulation or preset of the same instrument from the library to this row, it
    /// replaces this articulation.
    bool isInterestedInLibraryArticulationsDrag(const QvLibraryInstrumentModel& source,
                                                const LibraryEntries& entries) override;
    bool onLibraryArticulationsDropped(const QvLibraryInstrumentModel& source, const LibraryEntries& entries,
                                       int) override;

private:
    void onClick(juce::ModifierKeys modifiers) override;
    void requestRemoval() override { onRemoveArticulationClicked(this); }
    void requestDuplicate() override { onDuplicateArticulationButtonClicked(this); }
    void purge() override;
    void transpose(int semitones) override;
    void moveKeyRange(KeyRangeEnd end, int keys) override;
    float getPreloadProgress() const override;

    KeySet getTakenSwitchValues() const;

    std::shared_ptr<QvArticulationModel> articulation;
};

} // namespace Sampler
