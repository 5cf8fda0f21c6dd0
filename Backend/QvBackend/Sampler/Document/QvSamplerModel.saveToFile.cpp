#include "QvBackend/Sampler/QvSamplerModel.h"

#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Files/QvSamplerFile.h"
#include "QvBackend/Files/QvSamplerJSONPath.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Sampler/Document/InstanceSchema.h"
#include "QvBackend/Sampler/Document/InstrumentWriter.h"
#include "QvBackend/Sampler/Document/KeptElements.h"

namespace Sampler
{
namespace
{

using namespace QvSamplerJSONPath;

/// Returns the index that an instrument gets in the document. The document also contains the instruments that couldn't
/// be loaded, at their old places.
int toDocumentIndex(int listIndex, const KeptElements& kept)
{
    int index = listIndex;
    for (const auto& element : kept.instruments)
        if (std::cmp_less_equal(element.index, index))
            ++index;
    return index;
}

void writeSelection(const QvSamplerModel& sampler, const KeptElements& kept, JSONNode& root)
{
    const auto entry = sampler.getSelectedEntry();
    const auto articulation = sampler.getSelectedArticulation();
    const auto preset = sampler.getSelectedPolyMapPreset();
    if (!articulation && !preset)
        return;

    const auto node = root.addNode(ROOT_NODE__SELECTED_ENTRY_NODE);
    node->setValue(SELECTED_ENTRY_NODE__INSTRUMENT_INDEX_FIELD, toDocumentIndex(entry.instrumentIndex, kept));
    // When the project is loaded, the selected articulation or preset may be activated. So if a key switch has
    // deactivated it, don't save it as selected.
    if (preset)
        node->setValue(SELECTED_ENTRY_NODE__POLY_MAP_PRESET_INDEX_FIELD, preset->active.get() ? entry.childIndex : -1);
    else
        node->setValue(SELECTED_ENTRY_NODE__ARTICULATION_INDEX_FIELD,
                       articulation->active.get() ? entry.childIndex : -1);
}

void writeInstruments(const QvSamplerModel& sampler, const KeptElements& kept, JSONNode& root)
{
    MergingArrayWriter array(root, ROOT_NODE__INSTRUMENTS_ARRAY, kept.instruments);
    for (const auto& instrument : sampler.instruments.snapshot())
        writeInstrument(*instrument, kept.findMissingContent(*instrument), *array.addItem());
    array.finish();
}

} // namespace

std::string QvSamplerModel::serialize()
{
    QvSamplerFile document;
    saveToFile(document);
    return document.getData();
}

std::shared_future<void> QvSamplerModel::saveToFile(const std::string& path)
{
    projectFile.set(
        QvBackendFileManager::ensureProperExtension(path, QvBackendConstants::Files::DEFAULT_SAMPLER_FILE_EXTENSION));
    const auto document = std::make_shared<QvSamplerFile>();
    saveToFile(*document);
    const auto content = UnsavedWork::hash(*document);
    auto save = QvBackendFileManager::getInstance().saveSamplerFile(document, projectFile.get());
    unsavedWork.clearAfter(save, content);
    projectSaved.notify();
    return save;
}

void QvSamplerModel::saveToFile(QvSamplerFile& document)
{
    const auto shared = keptElements.get();
    const auto kept = shared ? *shared : KeptElements();

    document.clear();
    instanceSchema.write(*this, document);
    writeSelection(*this, kept, document);
    engineSettingsSchema.write(*this, document);
    writeInstruments(*this, kept, document);
}

} // namespace Sampler
