// Opens the missing-files dialogue when the instance asks for it, and acts on how it ends.

#pragma once

#include "Frontend/Controller.h"

namespace Sampler
{

class QvSamplerModel;
struct MissingPosition;

/// One dialogue at a time, and only from a posted call: the model asks in the middle of a load, perhaps on the host's
/// thread.
class QvMissingFilesController : public Controller, private juce::AsyncUpdater
{
public:
    explicit QvMissingFilesController(MasterController& masterController);
    ~QvMissingFilesController() override;

    /// Once. Both outlive the controller. What the last project has missed is asked about, unless it is back.
    void bind(juce::Component& samplerView, QvSamplerModel& samplerModel);

private:
    class Window;
    using Ending = void (QvMissingFilesController::*)(int result, const juce::StringArray& foundKeys);

    void handleAsyncUpdate() override;
    void onMissingFilesDialogue();
    void onMissingFilesDialogueSingleInstrument();
    void open(std::vector<MissingPosition> positions, const char* skipText, Ending ending);
    void finish(int result, Ending ending);
    void endProjectQuestion(int result, const juce::StringArray& foundKeys);
    void endInstrumentQuestion(int result, const juce::StringArray& foundKeys);

    juce::Component* mainView = nullptr;
    QvSamplerModel* model = nullptr;
    bool isProjectQuestionDue = false, isInstrumentQuestionDue = false;
    std::unique_ptr<Window> window;
};

} // namespace Sampler
