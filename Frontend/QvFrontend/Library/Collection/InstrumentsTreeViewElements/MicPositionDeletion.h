// Removes a microphone position from the library, and deletes its archives from the disk. Asks the user first.

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvDialogWindow;
class QvLibraryInstrumentModel;
class QvLibraryInstrumentsDeleteMicComponent;
class QvSamplerModel;

/// Doesn't delete anything while the instrument is loaded in any player. If this object is destroyed, its menu and its
/// window close.
class MicPositionDeletion : public Controller
{
public:
    struct Target
    {
        std::weak_ptr<QvLibraryInstrumentModel> instrument;
        std::string micPositionId;
        juce::String title;
    };

    explicit MicPositionDeletion(QvSamplerModel& samplerModel);
    ~MicPositionDeletion() override;

    /// Opens a menu with which the user can delete the microphone position. Before anything is deleted, a window asks
    /// for confirmation. The top left corner of the window is at `place` in the row.
    void offer(Target chosen, juce::Component& row, juce::Point<int> place);

private:
    /// Returns true and reports an error if the instrument is loaded in any player.
    bool isInstrumentUsedInAnyInstance() const;
    void ask(juce::Component& row, juce::Point<int> place);
    void deleteTarget();

    QvSamplerModel& sampler;
    Target target;
    Asking menu;
    std::unique_ptr<QvLibraryInstrumentsDeleteMicComponent> question;
    std::unique_ptr<QvDialogWindow> window;
};

} // namespace Sampler
