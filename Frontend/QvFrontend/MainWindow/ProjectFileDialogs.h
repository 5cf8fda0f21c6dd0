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
    void choose(FileRequest::Kind kind, const char* title, void (ProjectFileDialogs::*onChosen)(const juce::File&));
    void onFileToOpenSelected(const juce::File& file);
    void onFileToSaveSelected(const juce::File& confirmed);

    juce::Component& mainView;
    QvSamplerModel& model;
    /// Where the choosers start.
    juce::File folder = juce::File::getSpecialLocation(juce::File::userDocumentsDirectory);
    Asking asking;
};

} // namespace Sampler
