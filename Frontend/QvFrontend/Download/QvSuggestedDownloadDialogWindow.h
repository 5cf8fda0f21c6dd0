// The modal dialog for suggested downloads. It isn't a separate window on the desktop, but a component inside the
// download page.

#pragma once

#include "QvFrontend/Download/QvSuggestedDownloadDialogView.h"

namespace Sampler
{

/// The two buttons close the dialog and then notify the listener. The Escape key only closes the dialog.
class QvSuggestedDownloadDialogWindow : public juce::DialogWindow
{
public:
    class Listener
    {
    public:
        virtual ~Listener() = default;
        /// `volumeIndex` is the index of the disk volume that the user has selected, or -1 if none is selected.
        virtual void startDownload(int volumeIndex) = 0;
        virtual void cancelDownload() = 0;
        virtual void addNewDirectory(const juce::File& directory) = 0;
    };

    QvSuggestedDownloadDialogWindow();

    /// The dialog doesn't own the listener, which may be null.
    void setListener(Listener* newListener) { listener = newListener; }

    /// Shows the dialog in the centre of its parent component.
    void open();
    void close();

    void closeButtonPressed() override { close(); }
    juce::BorderSize<int> getBorderThickness() override { return {}; }
    /// The dialog blocks only the editor that contains it. Other open editors have their own dialog, which the user
    /// must be able to answer.
    bool canModalEventBeSentToComponent(const juce::Component* target) override;

    QvSuggestedDownloadDialogView dialogView;

private:
    void answer(bool start);
    void chooseDirectory();

    Listener* listener = nullptr;
    Asking directoryChooser;
};

} // namespace Sampler
