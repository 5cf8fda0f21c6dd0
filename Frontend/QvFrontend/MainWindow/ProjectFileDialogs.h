// Asks which project to open, or where to save it, and does so.

#pragma once

#include "Backend/Net/BackgroundRequest.h"
#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvSamplerModel;

class ProjectFileDialogs
{
public:
    /// Both outlive it.
    ProjectFileDialogs(juce::Component& samplerView, QvSamplerModel& samplerModel);

    void onOpenFileButton();
    void onSaveFileButton();

private:
    void openProject();
    void onFileToSaveSelected(const juce::File& confirmed);
    void askToOverwrite(const juce::File& file, const std::function<void()>& save);

    juce::Component& mainView;
    QvSamplerModel& model;
    Asking asking;
    /// Of the file that would be overwritten, on a drive that takes its time.
    BackgroundRequest existence;
};

} // namespace Sampler
