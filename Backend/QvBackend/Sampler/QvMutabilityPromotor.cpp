#include "QvBackend/Sampler/QvMutabilityPromotor.h"

#include "QvBackend/Download/QvDownloader.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/User/QvUserContextModel.h"

namespace Sampler
{

QvMutabilityPromotor::QvMutabilityPromotor()
    : juce::Thread("QvMutabilityPromotor"),
      libraryMergeTask([this] { library->mergeChanges(); }),
      promotion([this] { promote(); })
{
    if (QvBackendFileManager::getInstance().isReadonly())
        startThread();
}

QvMutabilityPromotor::~QvMutabilityPromotor()
{
    stopThread(-1);
}

void QvMutabilityPromotor::run()
{
    auto& fileManager = QvBackendFileManager::getInstance();
    while (fileManager.isReadonly() && !threadShouldExit())
    {
        fileManager.updateReadonlyStatus();
        if (fileManager.isReadonly())
            waitBeforeNextAttempt();
        else
            promotion.request();
    }
}

void QvMutabilityPromotor::promote()
{
    QvUserContextModel::getInstance().promoteToMutable();
    library->promoteToMutable();
    juce::SharedResourcePointer<QvDownloader>()->endReadonlyModeAndStartProcessing();
}

void QvMutabilityPromotor::waitBeforeNextAttempt()
{
    for (int step = 0; step < 40 && !wait(500); ++step)
    {
        library->readChanges();
        libraryMergeTask.request();
    }
}

} // namespace Sampler
