// The modal window around the suggested-downloads dialog. It lives inside the download page.

#pragma once

#include "QvFrontend/Download/QvSuggestedDownloadDialogView.h"

namespace Sampler
{

/// Both buttons close it before the listener is told. Escape closes it and tells nobody.
class QvSuggestedDownloadDialogWindow : public juce::DialogWindow
{
public:
    class Listener
    {
    public:
        virtual ~Listener() = default;
        /// Takes the index of the selected volume, or -1.
        virtual void startDownload(int volumeIndex) = 0;
        virtual void cancelDownload() = 0;
        virtual void addNewDirectory(const juce::File& directory) = 0;
    };

    QvSuggestedDownloadDialogWindow();

    /// Not owned; may be null.
    void setListener(Listener* newListener) { listener = newListener; }

    /// In the centre of its parent.
    void open();
    void close();

    void closeButtonPressed() override { close(); }
    juce::BorderSize<int> getBorderThickness() override { return {}; }
    /// It blocks its own editor only: every open editor shows one.
    bool canModalEventBeSentToComponent(const juce::Component* target) override;

    QvSuggestedDownloadDialogView dialogView;

private:
    void answer(bool start);
    void chooseDirectory();

    Listener* listener = nullptr;
    Asking directoryChooser;
};

} // namespace Sampler
