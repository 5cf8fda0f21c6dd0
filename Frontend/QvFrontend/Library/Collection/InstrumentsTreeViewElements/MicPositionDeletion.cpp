#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/MicPositionDeletion.h"

#include "Backend/Strings/StringUtils.h"
#include "Backend/Utilities/DiskWriter.h"
#include "QvBackend/Files/InstrumentReadLock.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/Library/ContentDeletion.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Library/Collection/InstrumentsTreeViewElements/QvLibraryInstrumentsDeleteMicComponent.h"
#include "QvFrontend/Toolkit/Dialogs/QvDialogWindow.h"
#include "QvFrontend/Toolkit/Viewport/QvViewport.h"

namespace Sampler
{
namespace
{

constexpr auto errorTitle = "Mic Delete Error";

void reportUse(const QvLibraryInstrumentModel& instrument)
{
    report(ConsoleMessageSeverity::ERROR, errorTitle, "Please remove instrument before deleting mic position",
           "Instrument " + instrument.title.get() + " is in use and its microphone cannot be deleted");
}

/// Removes the microphone position. If it was the last one of its instrument, removes the instrument too.
void removeFromLibrary(QvLibraryModel& library, const QvLibraryModel::Instrument& instrument,
                       const QvLibraryModel::MicPosition& micPosition)
{
    instrument->removeMicPosition(micPosition);
    if (instrument->micPositions.empty())
        for (const auto& collection : library.getAllCollections())
            collection->removeInstrument(instrument);
    library.saveToFileAndIndex();
}

/// Deletes the files of a microphone position that has been removed from the library. If the library couldn't be saved,
/// reports this and keeps the files, because the saved library still lists them.
void deleteFiles(const std::string& filePath)
{
    if (QvBackendFileManager::getInstance().hasFailedToSaveLibrary())
        report(ConsoleMessageSeverity::ERROR, errorTitle,
               "The mic position's files were kept, because the library could not be saved.", filePath);
    else if (const auto refused = deleteMicPositionArchives(filePath); !refused.empty())
        report(ConsoleMessageSeverity::ERROR, errorTitle, "Not all files of the mic position could be deleted.",
               StringUtils::join(refused, "\n"));
}

QvLibraryModel::MicPosition findPosition(const MicPositionDeletion::Target& target)
{
    const auto instrument = target.instrument.lock();
    if (instrument == nullptr)
        return nullptr;
    const auto index = LibraryInstrumentModelAccess::findMicrophonePositionWithId(*instrument, target.micPositionId);
    return index ? instrument->micPositions.at(*index) : nullptr;
}

} // namespace

MicPositionDeletion::MicPositionDeletion(QvSamplerModel& samplerModel) : sampler(samplerModel) {}

MicPositionDeletion::~MicPositionDeletion() = default;

void MicPositionDeletion::offer(Target chosen, juce::Component& row, juce::Point<int> place)
{
    target = std::move(chosen);
    if (target.instrument.expired())
        return;

    juce::PopupMenu items;
    items.addItem(1, "Delete Mic Position");
    menu = showMenu(items, juce::PopupMenu::Options().withTargetComponent(row).withMousePosition(),
                    [this, shownRow = juce::Component::SafePointer(&row), place](int item)
                    {
                        if (item != 0 && shownRow != nullptr && !isInstrumentUsedInAnyInstance())
                            ask(*shownRow, place);
                    });
}

bool MicPositionDeletion::isInstrumentUsedInAnyInstance() const
{
    const auto instrument = target.instrument.lock();
    if (instrument == nullptr || !sampler.getDownloader().isInstrumentBeingUsed(instrument->id.get()))
        return false;
    reportUse(*instrument);
    return true;
}

void MicPositionDeletion::ask(juce::Component& row, juce::Point<int> place)
{
    window.reset();
    const auto micPosition = findPosition(target);
    const bool filesStay = micPosition != nullptr && isPlainFile(micPosition->filePath.get());
    question = std::make_unique<QvLibraryInstrumentsDeleteMicComponent>(target.title, filesStay);
    addComponentChangeListener(question->yesButton, [this] { deleteTarget(); });
    addComponentChangeListener(question->closeButton, [this] { window->dismiss(); });

    // Open the window inside the library page. If it were in the top-level component of a plug-in, JUCE would resize
    // the host's window to the size of the question.
    auto& page = *row.findParentComponentOfClass<QvViewport>();
    const auto bounds = question->getLocalBounds() + page.getLocalPoint(&row, place);
    window = QvDialogWindow::initialiseWindowAndLaunchAsync(bounds.constrainedWithin(page.getLocalBounds()), *question,
                                                            QvLookAndFeel::getQvColour(QvColours::widget), &page);
}

void MicPositionDeletion::deleteTarget()
{
    window->dismiss();
    const auto instrument = target.instrument.lock();
    const auto micPosition = findPosition(target);
    if (micPosition == nullptr)
        return;
    const auto change = std::make_shared<const InstrumentWriteLock>(InstrumentWriteLock::Ids{instrument->id.get()},
                                                                    InstrumentWriteLock::unloadingTimeout);
    if (!change->isAllowed())
        return reportUse(*instrument);

    removeFromLibrary(sampler.getLibraryModel(), instrument, micPosition);
    // First wait in DiskWriter's normal queue until the library has been saved. Then delete the files in a job of the
    // queue for projects. This job may take long on a slow drive, and must not block the normal queue.
    const auto filePath = micPosition->filePath.get();
    const auto deletion = [change, filePath] { deleteFiles(filePath); };
    DiskWriter::add(filePath, [filePath, deletion] { DiskWriter::addProject(filePath, deletion); });
}

} // namespace Sampler
