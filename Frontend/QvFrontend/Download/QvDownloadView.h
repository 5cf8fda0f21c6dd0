// The page that lists the downloads, and asks about those that are suggested.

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

    /// Also opens or closes the dialog.
    void resized() override;
    void paint(juce::Graphics& graphics) override;
    void visibilityChanged() override;
    void parentHierarchyChanged() override { visibilityChanged(); }

    std::function<void()> onShown;

    /// A suggestion waits. The dialog is open only while the page is showing, since it blocks the editor.
    bool suggestedDialogShown = false;
    QvSuggestedDownloadDialogWindow suggestedDialog;

    /// The parent of the series' views.
    juce::Component seriesContent;
    std::vector<std::shared_ptr<QvDownloadSeriesView>> seriesViews;

private:
    void updateDialog();

    QvViewport seriesViewport;
    /// Visible while nothing is being downloaded.
    QvLabel hint{"Hint", "Nothing is being downloaded. To load an installed instrument, open the \"Library\" page."};
};

} // namespace Sampler
