// The download page. It lists the downloads, and opens a dialog for suggested downloads, which the user has to confirm.

#pragma once

#include "QvFrontend/Download/QvSuggestedDownloadDialogWindow.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"
#include "QvFrontend/Toolkit/Widgets/QvLabel.h"

namespace Sampler
{

class QvDownloadSeriesView;

class QvDownloadView : public juce::Component
{
public:
    QvDownloadView();

    /// Lays out the page. Also opens the dialog for suggested downloads if `suggestedDialogShown` is true, and
    /// otherwise closes it.
    void resized() override;
    void paint(juce::Graphics& graphics) override;
    void visibilityChanged() override;
    void parentHierarchyChanged() override { visibilityChanged(); }

    std::function<void()> onShown;

    /// True if there is a suggested download that the user has to confirm. The dialog is only open while this page is
    /// visible, because it blocks the rest of the editor.
    bool suggestedDialogShown = false;
    QvSuggestedDownloadDialogWindow suggestedDialog;

    /// The parent component of all `seriesViews`.
    juce::Component seriesContent;
    std::vector<std::shared_ptr<QvDownloadSeriesView>> seriesViews;

private:
    void updateDialog();

    QvViewport seriesViewport;
    QvLabel hint{"Hint", "Nothing is being downloaded. To load an installed instrument, open the \"Library\" page."};
};

} // namespace Sampler
