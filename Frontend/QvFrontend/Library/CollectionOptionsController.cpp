/*
 * Runs the options dialog of a collection, which shows where its files are and can remove it from
 * the library. open() has to come first, because it sets the collection and creates the window
 * that the button handlers use. Both remove buttons lead to removeCollection(), which first makes
 * checks that can refuse the removal. It then either hands the work to a CollectionDeletion, or
 * changes and saves the library at once.
 */
#include "QvFrontend/Library/CollectionOptionsController.h"

#include "Backend/Strings/StringUtils.h"
#include "Drives.h"
#include "QvBackend/Files/QvFileError.h"
#include "QvBackend/Instrument/QvInstrumentModel.h"
#include "QvBackend/Library/ContentDeletion.h"
#include "QvBackend/Library/QvLibraryModel.h"
#include "QvBackend/Sampler/QvSamplerModel.h"
#include "QvFrontend/Library/QvLibraryView.h"

namespace Sampler
{
namespace
{

/// Returns the folder that contains the file. If the file is inside an archive, returns the folder that contains the
/// archive.
juce::String getFolderOf(const juce::File& file)
{
    // A marker that doesn't occur leaves the path unchanged. "/a/b/lib.qvarc/x/y.wav" is first cut
    // to "/a/b/lib.qvarc" and then to "/a/b", while "/a/b/c.wav" becomes "/a/b" directly.
    return file.getFullPathName()
        .upToLastOccurrenceOf("qvarc", true, false)
        .upToLastOccurrenceOf("qvmeta", true, false)
        .upToLastOccurrenceOf("/", false, false);
}

void showLocations(const QvLibraryCollectionModel& collection, QvDialogWindowOptionsComponent& dialog)
{
    juce::String mainFolder;
    juce::StringArray allFolders;
    for (const auto& instrument : collection.instruments.snapshot())
    {
        // The first path of an instrument that isn't a folder sets the main folder. Later
        // instruments overwrite it, so the last one with such a path wins.
        bool hasGivenMainFolder = false;
        for (const auto& micPosition : instrument->micPositions.snapshot())
        {
            if (micPosition->filePath.equals("") || !instrument->isInstalled())
                continue;
            const auto file =
                juce::File::getCurrentWorkingDirectory().getChildFile(juce::String(micPosition->filePath.get()));
            allFolders.add(getFolderOf(file));
            // The drive is checked first, so that isDirectory() isn't called for a drive that
            // doesn't respond. A path on such a drive counts as a file.
            const bool isFolder = isDriveThereAtOnce(file.getFullPathName().toStdString()) && file.isDirectory();
            if (!isFolder && !std::exchange(hasGivenMainFolder, true))
                mainFolder = getFolderOf(file);
        }
    }
    dialog.setLocations(mainFolder, allFolders);
}

/// Throws an exception if another player has loaded an instrument of this collection. Call this before you delete the
/// files, because the other player would become silent without them.
void requireNothingLoadedElsewhere(const QvLibraryCollectionModel& collection, const QvSamplerModel& sampler)
{
    for (const auto& instrument : collection.instruments.snapshot())
        if (sampler.getDownloader().isInstrumentBeingUsed(instrument->id.get(), &sampler))
            throw QvFileError(deletionErrorTitle, "\"" + instrument->title.get() + "\" of the collection \"" +
                                                      collection.title.get() +
                                                      "\" is in use. Remove it from all other players first.");
}

void unloadInstrumentsOf(const QvLibraryCollectionModel& collection, QvSamplerModel& sampler)
{
    // The snapshot holds on to each instrument after its removal from the list, so disengage() can
    // still be called on it.
    for (const auto& loaded : sampler.instruments.snapshot())
        if (collection.tryGetInstrumentWithId(loaded->id.get()))
        {
            sampler.removeInstrument(loaded);
            loaded->disengage();
        }
}

} // namespace

CollectionOptionsController::CollectionOptionsController(QvLibraryView& libraryView, QvSamplerModel& samplerModel)
    : view(libraryView), sampler(samplerModel)
{
    // Folding and unfolding replace the window with a new one in the opposite state.
    addComponentChangeListener(dialog.unfoldButton, [this] { launchWindow(!dialog.isUnfolded()); });
    addComponentChangeListener(dialog.confirmButton, [this] { removeCollection(Files::deleted); });
    addComponentChangeListener(dialog.removeButton, [this] { removeCollection(Files::kept); });
    addComponentChangeListener(dialog.closeButton, [this] { window->dismiss(); });
}

void CollectionOptionsController::open(const std::weak_ptr<QvLibraryCollectionModel>& chosen)
{
    collection = chosen;
    if (const auto shown = collection.lock())
    {
        showLocations(*shown, dialog);
        dialog.setCollection(shown->title.get(), leavesSamplesOnDisk(*shown));
        launchWindow(false);
    }
}

void CollectionOptionsController::launchWindow(bool unfolded)
{
    // The same dialog component is used for each window, so the old window has to go before the
    // dialog is reset and shown again.
    window.reset();
    dialog.reset(unfolded);
    // The window starts 160 to the left of the viewport's centre and 100 above it. With the centre
    // at (500, 400), its corner is at (340, 300), unless it has to move to stay inside the view.
    const auto bounds = dialog.getLocalBounds().withTrimmedBottom(dialog.emptyHeight) +
                        view.viewport.getBounds().getCentre().translated(-160, -100);
    window = QvDialogWindow::initialiseWindowAndLaunchAsync(bounds.constrainedWithin(view.getLocalBounds()), dialog,
                                                            QvLookAndFeel::getQvColour(QvColours::light), &view);
}

void CollectionOptionsController::removeCollection(Files files)
{
    window->dismiss();
    auto& library = sampler.getLibraryModel();
    const auto chosen = collection.lock();
    // Looks for the series that contains the collection. If there is none, the click only closes
    // the window.
    const auto series = library.series.find([&](const QvLibrarySeriesModel& candidate)
                                            { return candidate.collections.indexOf(chosen.get()).has_value(); });
    if (series == nullptr)
        return;

    const auto prepare = [&]
    {
        throwIfInstalling(*chosen);
        if (files == Files::kept)
            return;
        // This check can throw, so it comes before the unloading. If it refuses, the player keeps
        // its instruments. When the files are kept, loaded instruments can stay, and neither step
        // is needed.
        requireNothingLoadedElsewhere(*chosen, sampler);
        unloadInstrumentsOf(*chosen, sampler);
    };
    if (!runAndReport(deletionErrorTitle, "The collection \"" + chosen->title.get() + "\" is still in the library.",
                      prepare))
        return;

    if (files == Files::deleted)
    {
        // The deletion goes on after this function returns, so a member owns it. It removes the
        // entries and saves the library itself when the files are done.
        deletion = std::make_unique<CollectionDeletion>(library, series, chosen, view.getTopLevelComponent());
        return;
    }
    // Without a list of undeleted positions, all entries of the collection are removed.
    removeCollectionFromLibrary(*series, chosen);
    library.saveToFileAndIndex();
}

} // namespace Sampler
