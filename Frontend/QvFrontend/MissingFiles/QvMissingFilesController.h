// Opens a dialog if files of microphone positions are missing, and continues loading when the user has found them.

#pragma once

#include "Frontend/Controller.h"

namespace Sampler
{

class QvSamplerModel;
struct MissingPosition;

/// Only one dialog is open at a time. It opens asynchronously, because the model may report missing files on a thread
/// of the host, or while it is still loading.
class QvMissingFilesController : public Controller, private juce::AsyncUpdater
{
public:
    explicit QvMissingFilesController(MasterController& masterController);
    ~QvMissingFilesController() override;

    /// Call this only once. Both objects must outlive the controller. If content was missing when the project was
    /// loaded, and its files are available now, this function loads it. If files are still missing, the dialog opens.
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
