#include "QvBackend/Library/QvLibraryModel.h"

#include "Backend/Console/Reporting.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Files/QvLibraryFile.h"

namespace Sampler
{

QvLibraryModel::QvLibraryModel() : readonly(QvBackendFileManager::getInstance().isReadonly())
{
    tryLoadFromFile();
}

void QvLibraryModel::loadFromFile()
{
    const auto& fileManager = QvBackendFileManager::getInstance();
    if (!fileManager.hasLibraryFile())
        return;

    const auto file = fileManager.loadLibraryFile();
    useDefaultVariationCC.set(
        file->getValue(QvLibraryJSONPath::ROOT_NODE__USE_DEFAULT_VARIATION_CC_FIELD, useDefaultVariationCC.get()));
}

void QvLibraryModel::promoteToMutable()
{
    if (tryLoadFromFile())
        readonly.set(false);
}

bool QvLibraryModel::tryLoadFromFile()
{
    return runGuarded("Library error", "Failed to load library.", [this] { loadFromFile(); });
}

} // namespace Sampler
