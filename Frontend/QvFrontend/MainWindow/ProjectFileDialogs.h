// Asks which project to open, or where to save it, and does so.

#pragma once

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
    void onFileToSaveSelected(const juce::File& confirmed);

    juce::Component& mainView;
    QvSamplerModel& model;
    Asking asking;
};

} // namespace Sampler
