#include "QvBackend/Sampler/QvMutabilityPromotor.h"

#include "Backend/Model/AsyncTriggering.h"
#include "QvBackend/Download/QvDownloader.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/User/QvUserContextModel.h"

namespace Sampler
{

QvMutabilityPromotor::QvMutabilityPromotor() : juce::Thread("QvMutabilityPromotor") {}

QvMutabilityPromotor::~QvMutabilityPromotor()
{
    stopThread(-1);
}

void QvMutabilityPromotor::run()
{
    const ScopedAsyncTriggering asyncTriggering;
    auto& fileManager = QvBackendFileManager::getInstance();

    while (fileManager.isReadonly() && !threadShouldExit())
    {
        try
        {
            fileManager.updateReadonlyStatus();
            if (fileManager.isReadonly())
                waitBeforeNextAttempt();
            else
                promote();
        }
        catch (...)
        {
            // What has not been promoted stays read-only, which is safe.
        }
    }
}

void QvMutabilityPromotor::promote()
{
    QvUserContextModel::getInstance().promoteToMutable();
    juce::SharedResourcePointer<QvLibraryModel>()->promoteToMutable();
    juce::SharedResourcePointer<QvDownloader>()->endReadonlyModeAndStartProcessing();
}

void QvMutabilityPromotor::waitBeforeNextAttempt()
{
    for (int step = 0; step < 40 && !threadShouldExit(); ++step)
        wait(500);
}

} // namespace Sampler
