#include "QvFrontend/Download/QvDownloadController.h"

namespace Sampler
{

QvDownloadController::QvDownloadController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                                           QvControllerBubblingNode* parentNode)
    : Controller(masterController), Undoable(instanceUndoManager), QvControllerBubblingNode(parentNode)
{
}

void QvDownloadController::bind(QvDownloadView&, QvDownloader&, QvSamplerModel&, QvLibraryModel&, QvShopModel&) {}

} // namespace Sampler
