// Connects the download page to the downloader and the library.

#pragma once

#include "Backend/Model/Undoable.h"
#include "Frontend/Controller.h"
#include "QvFrontend/QvControllerBubblingNode.h"

namespace Sampler
{

class QvDownloadView;
class QvDownloader;
class QvLibraryModel;
class QvSamplerModel;
class QvShopModel;

class QvDownloadController : public Controller, public Undoable, public QvControllerBubblingNode
{
public:
    QvDownloadController(MasterController& masterController, juce::UndoManager& instanceUndoManager,
                         QvControllerBubblingNode* parentNode);

    void bind(QvDownloadView& downloadView, QvDownloader& sharedDownloader, QvSamplerModel& samplerModel,
              QvLibraryModel& libraryModel, QvShopModel& shopModel);
};

} // namespace Sampler
