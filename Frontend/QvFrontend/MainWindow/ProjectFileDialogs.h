// Lets the user open and save projects. If this would discard unsaved changes or overwrite a file, the user has to
// confirm it first.

#pragma once

#include "QvFrontend/Toolkit/Dialogs/Asking.h"

namespace Sampler
{

class QvSamplerModel;

class ProjectFileDialogs
{
public:
    /// Both arguments must outlive this object.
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
