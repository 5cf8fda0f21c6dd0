#include "QvFrontend/Download/QvSuggestedDownloadDialogWindow.h"

namespace Sampler
{

QvSuggestedDownloadDialogWindow::QvSuggestedDownloadDialogWindow()
    : DialogWindow("Suggested Downloads Dialog", juce::Colour(0xffc9c9c9), /*escapeKeyTriggersCloseButton=*/true,
                   /*addToDesktop=*/false)
{
    setTitleBarHeight(0);
    setContentNonOwned(&dialogView, true);

    dialogView.startButton.onClick = [this] { answer(true); };
    dialogView.cancelButton.onClick = [this] { answer(false); };
    dialogView.newDirectoryButton.onClick = [this] { chooseDirectory(); };
}

void QvSuggestedDownloadDialogWindow::open()
{
    centreWithSize(dialogView.getWidth(), dialogView.getHeight());
    setVisible(true);
    if (!isCurrentlyModal(false))
        enterModalState(true);
}

void QvSuggestedDownloadDialogWindow::close()
{
    exitModalState(0);
    setVisible(false);
}

bool QvSuggestedDownloadDialogWindow::canModalEventBeSentToComponent(const juce::Component* target)
{
    return target->getTopLevelComponent() != getTopLevelComponent();
}

void QvSuggestedDownloadDialogWindow::answer(bool start)
{
    close();
    if (listener != nullptr && start)
        listener->startDownload(dialogView.volumeBox.getSelectedItemIndex());
    else if (listener != nullptr)
        listener->cancelDownload();
}

void QvSuggestedDownloadDialogWindow::chooseDirectory()
{
    const auto start = juce::File::getSpecialLocation(juce::File::commonApplicationDataDirectory);
    directoryChooser = chooseFile({FileRequest::Kind::folder, "Select a New Directory", start},
                                  [this](const juce::File& directory)
                                  {
                                      if (listener != nullptr && directory.isDirectory())
                                          listener->addNewDirectory(directory);
                                  });
}

} // namespace Sampler
