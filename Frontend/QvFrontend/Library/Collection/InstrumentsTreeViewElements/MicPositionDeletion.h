// From a click on a chip, through a menu and a question, to deleting that microphone position.

#pragma once

#include "Frontend/Controller.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvDialogWindow;
class QvLibraryInstrumentModel;
class QvLibraryInstrumentsDeleteMicComponent;
class QvSamplerModel;

/// It refuses while anybody has the instrument loaded, in this program or another. Destroying it closes what is open.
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

    /// Opens the menu. The question will have its top left at `place` of the row.
    void offer(Target chosen, juce::Component& row, juce::Point<int> place);

private:
    /// Tells the user if it is.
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
