/*
 * Checks how mic-position documents are validated, loaded, searched and saved, and how several of
 * them form an instrument definition. The schema tests take one valid `document`, change a value
 * using `with` or hide a key using `without`, and compare the complete list from `errorsOf`. The
 * fixture tests write real files to a temporary folder and load them through `file` or
 * `QvBackendFileManager`. The manager and the user context are shared instances, so what a test
 * loads into them can outlast that test.
 */
#include "QvBackend/Files/MicPosition/QvMicPositionFile.h"

#include "QvBackend/Files/MicPosition/QvInstrumentDefinition.h"
#include "QvBackend/Files/QvBackendFileManager.h"
#include "QvBackend/User/QvUserContextModel.h"

#include "SecureFilesystem.h"
#include "support/Files.h"
#include "testing/TestArchives.h"

#include <gmock/gmock.h>

using namespace Sampler;
using securefilesystem::StreamingFilesystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

namespace
{

// This document must stay valid, because the schema tests expect no errors except those they
// cause. Several details matter: the colour 79 is the highest valid index, both articulations have
// the id "sus", and only the second has legato options. Its empty array of dynamic layers shows
// that a mandatory array may have no elements.
const std::string document = R"({
    "fileFormatVersion": "1.0", "requiredSamplerVersion": "1.0.0", "samplesKey": "AA==",
    "micPositionId": "close", "micPositionTitle": "CLOSE", "micPositionEnabled": true, "micPositionVolume": -1.5,
    "adaptiveLegato": {"amplitudeLoTime": 1, "amplitudeHiTime": 2, "offsetLoTime": 3, "offsetHiTime": 4,
                       "dynamicLayers": [{"loudness": 0.5}]},
    "instrument": {"instrumentId": "violins", "instrumentVersion": "1.2", "instrumentColor": 79,
                   "instrumentKeyRangeLow": 55, "instrumentKeyRangeHigh": 100},
    "offlineFallback": {"instrument": {"collection": {"collectionId": "strings", "series": {"seriesId": "one"}}}},
    "articulations": [
        {"articulationId": "sus", "articulationTitle": "Sustain", "filename": "First.qv", "mainOptions": {},
         "voiceStealing": {"softVoiceLimit": 8, "softVoiceFadeOutTime": 0.5}, "variations": [{"title": "A"}],
         "roundRobinOptions": {"roundRobins": [{"enabled": true}]},
         "dynamicsOptions": {"dynamicLayers": [{"title": "p"}, {"title": "f"}]}},
        {"articulationId": "sus", "articulationTitle": "Legato", "filename": "Second.qv", "mainOptions": {},
         "dynamicsOptions": {"dynamicLayers": []},
         "legatoOptions": {
             "legatoZoneTypeFeatures": [{"id": 2, "title": "Fast", "filename": "Fast.qv", "hold": 0, "decay": 1,
                                         "decaySlope": 0, "dynamicLayers": [{"loudness": 1}]}],
             "legatoSpeedZones": [{"fromValue": 0}], "legatoVelocityZones": [{"fromValue": 0}],
             "legatoZones": [{"speedZone": 0, "velocityZone": 0, "zoneTypeId": 2}]}}]})";

// The path may lead to a field that doesn't exist yet, such as
// 'articulations[0].tempoSettings.autoTempo', which is then created. Since the result is text
// again, calls can be nested to make several changes.
std::string with(const std::string& path, const std::string& value, const std::string& text = document)
{
    JSONData changed(text);
    changed.setValue(path, value);
    return changed.getData();
}

// Hides a key by renaming it, so "seriesId" becomes "no seriesId". The commas and braces stay
// intact, and the schema ignores the unknown name. Only the first occurrence changes, so
// "mainOptions" disappears from the first articulation but not from the second.
std::string without(const std::string& key)
{
    auto text = document;
    // The quotes make sure that a whole key is found, not a part of a longer one. The key must
    // occur in the document: otherwise `find` returns `npos`, adding 1 gives 0, and the text is
    // inserted before the first brace, which breaks the JSON.
    return text.insert(text.find('"' + key + '"') + 1, "no ");
}

std::vector<std::string> errorsOf(const std::string& text)
{
    QvMicPositionFile file;
    const bool valid = file.loadData(text);
    // This runs for each document in the schema tests, so a rule that fails without a message, or
    // logs a message without failing, is noticed everywhere.
    EXPECT_EQ(valid, file.getValidationErrors().empty());
    return file.getValidationErrors();
}

struct MicPositionFile : testing::Test
{
    // Returns the full path. For an archive, the tests append "/a.qvmf" or a similar name to
    // address a file inside it.
    std::string put(const std::string& name, std::string_view bytes) const
    {
        test::writeFile(folder / name, bytes);
        return folder / name;
    }

    test::TempDir folder;
    // Each test gets a new pair. A second `test::KeyPair()` stands for the keys of somebody else,
    // which must not open these files.
    test::KeyPair keys;
    QvMicPositionFile file;
};

} // namespace

TEST(MicPositionSchema, TheColourMustBeInThePalette)
{
    for (const auto* colour : {"0", "79"})
        EXPECT_THAT(errorsOf(with("instrument.instrumentColor", colour)), ElementsAre());
    // The last three values pass the check for integers and fail only when they are converted. All
    // five must therefore give the message about the palette, not the one about the type.
    for (const auto* colour : {"80", "-1", "", "-", "99999999999"})
        EXPECT_THAT(errorsOf(with("instrument.instrumentColor", colour)),
                    ElementsAre("Field 'instrument.instrumentColor' holds a color index that is not within the "
                                "defined color palette."))
            << colour;
}

TEST(MicPositionSchema, WrongValuesAtAnyDepthAreReportedWithTheirPath)
{
    const std::pair<std::string, std::string> cases[]{
        {"requiredSamplerVersion", "a version number"},
        {"instrument.instrumentColor", "an integer"},
        {"adaptiveLegato.dynamicLayers[0].loudness", "a number"},
        {"offlineFallback.instrument.instrumentSortIndex", "an integer"},
        {"articulations[0].variations[0].fromValue", "an integer"},
        {"articulations[0].tempoSettings.autoTempo", "a boolean"},
        {"articulations[0].mainOptions.releaseVolume", "a number"},
        {"articulations[0].roundRobinOptions.roundRobins[0].enabled", "a boolean"},
        {"articulations[0].dynamicsOptions.dynamicLayers[1].loudness", "a number"},
        {"articulations[1].envelopeOptions.adhsrFilterRelease", "a number"},
        {"articulations[1].legatoOptions.legatoZoneTypeFeatures[0].dynamicLayers[0].loudness", "a number"},
        {"articulations[1].legatoOptions.legatoSpeedZones[0].fromValue", "a number"},
        {"articulations[1].legatoOptions.legatoVelocityZones[0].fromValue", "a number"},
        {"articulations[1].legatoOptions.legatoZones[0].locked", "a boolean"}};
    // The value "x" is wrong for each type in the list. `ElementsAre` with one message also proves
    // that nothing else is reported, for example no palette error after the type error for the
    // colour.
    for (const auto& [path, kind] : cases)
        EXPECT_THAT(errorsOf(with(path, "x")), ElementsAre("Field '" + path + "' is required to be " + kind + "."));
}

TEST(MicPositionSchema, AnOptionalNodeHasMandatoryFieldsOnlyWhenItExists)
{
    // Each of these nodes, except the version field, contains mandatory fields. They must not be
    // reported when the node around them is absent.
    for (const auto* key : {"fileFormatVersion", "adaptiveLegato", "offlineFallback", "voiceStealing", "legatoOptions"})
        EXPECT_THAT(errorsOf(without(key)), ElementsAre()) << key;

    const std::pair<const char*, std::string> cases[]{
        {"offsetHiTime", "Field 'adaptiveLegato.offsetHiTime'"},
        {"seriesId", "Field 'offlineFallback.instrument.collection.series.seriesId'"},
        {"softVoiceLimit", "Field 'articulations[0].voiceStealing.softVoiceLimit'"},
        {"mainOptions", "Node 'articulations[0].mainOptions'"},
        {"articulations", "Node 'articulations'"}};
    // The reverse case: the node exists, but a mandatory part is hidden. Hiding "articulations"
    // gives one error for the array and none for the fields inside, because there are no elements
    // to check.
    for (const auto& [key, subject] : cases)
        EXPECT_THAT(errorsOf(without(key)), ElementsAre(subject + " is mandatory but is missing."));
}

TEST(MicPositionSchema, AllErrorsAreReportedInTheOrderOfTheRules)
{
    // The unknown format version comes first and must not end the check, or the other two errors
    // would be lost.
    EXPECT_THAT(errorsOf(with("fileFormatVersion", "2.0", with("micPositionTitle", "", without("articulations")))),
                ElementsAre(HasSubstr("file format version unknown"), HasSubstr("'micPositionTitle'"),
                            HasSubstr("'articulations'")));
}

TEST_F(MicPositionFile, PlainEncryptedAndArchivedFilesAreLoadedWithTheSameContent)
{
    // The three zero bytes after the JSON text must not prevent the document from being read or
    // change its content.
    const test::ArchiveFiles archived{{"a.qvmf", document + std::string(3, '\0')}};
    // Each case has a path, a key and the expected result of `wasEncrypted()`. The last case
    // expects true although nothing in it is encrypted, because documents from an archive count as
    // well. The plain file must load even with a useless key.
    const std::tuple<std::string, std::string, bool> cases[]{
        {put("sealed.qvmf", test::sealed(document, keys)), keys.publicText(), true},
        {put("plain.qvmf", document), "no key", false},
        {put("sealed.qvmeta", test::sealedArchive(archived, keys)) + "/a.qvmf", keys.publicText(), true},
        {put("plain.qvmeta", test::plainArchive(archived)) + "/a.qvmf", "", true}};
    for (const auto& [path, key, encrypted] : cases)
    {
        // The same object is used for all cases. Clearing it makes sure that content from the
        // previous case can't make the next one pass.
        file.clear();
        EXPECT_TRUE(file.loadAndDecryptIfNeeded(path, key)) << path;
        // Both sides have been parsed and written again, so the line breaks and spaces of the raw
        // text don't matter.
        EXPECT_EQ(file.getData(), JSONData(document).getData());
        EXPECT_EQ(file.wasEncrypted(), encrypted);
        EXPECT_EQ(file.getFilePath(), path);
    }
}

TEST_F(MicPositionFile, DamagedContainersAreReadAsPlainText)
{
    // Change one letter. The result is still valid JSON, so only the integrity check of the container can find the
    // damage.
    auto damaged = test::sealed(document, keys);
    // The index is counted from the end: 44 bytes follow the encrypted text, so the text begins at
    // the size minus 44 minus the length of the document. Adding the position of "CLOSE" leads to
    // its first letter. Flipping the lowest bit turns C (0x43) into B (0x42).
    damaged[damaged.size() - 44 - document.size() + document.find("CLOSE")] ^= 1;

    // A damaged container, one for other keys, an empty file and a missing file all end in the
    // same JSON error. Unlike archives, they give no specific reason.
    for (const auto& path : {put("damaged.qvmf", damaged), put("locked.qvmf", test::sealed(document, test::KeyPair())),
                             put("empty.qvmf", ""), folder / "missing.qvmf"})
    {
        EXPECT_FALSE(file.loadAndDecryptIfNeeded(path, keys.publicText())) << path;
        EXPECT_THAT(file.getValidationErrors(), testing::Contains("Could not load JSON data. Invalid JSON format."));
    }
}

TEST_F(MicPositionFile, AFileThatIsTooLargeIsNotRead)
{
    const auto path = put("a.qvmf", document);
    // The file grows to one byte more than 50,000,000 and is filled with zeros. Zeros after the
    // JSON text are harmless in themselves, so only the size can be the cause of the error.
    std::filesystem::resize_file(path, 50'000'001);
    EXPECT_FALSE(file.loadAndDecryptIfNeeded(path, ""));
    EXPECT_THAT(file.getValidationErrors(), ElementsAre(HasSubstr("larger than 50 MB")));
}

TEST_F(MicPositionFile, AnArchiveThatCannotBeOpenedIsReportedWithItsPathAndTheReason)
{
    const auto bytes = test::sealedArchive({{"a.qvmf", document}}, keys);
    // Two documents are needed for the "unnamed" case. If there were only one, it would be found
    // under any name, and asking for "b.qvmf" would succeed.
    const auto two = test::sealedArchive({{"a.qvmf", document}, {"c.qvmf", document}}, keys);
    const auto key = keys.publicText();
    const std::tuple<std::string, std::string, const char*> cases[]{
        {put("other.qvmeta", bytes), test::KeyPair().publicText(), "does not open this container. Ask the maker"},
        {put("locked.qvmeta", bytes), "", "no valid key for this container. Ask the maker"},
        {put("short.qvmeta", bytes.substr(0, bytes.size() / 2)), key, "incomplete"},
        {put("empty.qvmeta", ""), key, ""},
        {put("unnamed.qvmeta", two), key, "doesn't contain the file"},
        {folder / "missing.qvmeta", key, ""}};
    for (const auto& [archive, keyText, reason] : cases)
    {
        const auto path = archive + (archive.ends_with("unnamed.qvmeta") ? "/b.qvmf" : "/a.qvmf");
        EXPECT_FALSE(file.loadAndDecryptIfNeeded(path, keyText));
        // There must be exactly one message, so a failed archive isn't also reported as invalid
        // JSON.
        EXPECT_THAT(file.getValidationErrors(), ElementsAre(testing::AllOf(HasSubstr(archive), HasSubstr(reason))));
    }
}

TEST_F(MicPositionFile, TheOnlyDocumentInAnArchiveIsFoundUnderAnyName)
{
    // On a Mac, the "ö" in a file name consists of two characters: an "o" and the two dots.
    const auto path =
        put("Flo\u0308te.qvmeta",
            test::sealedArchive(
                {{"Fl\u00f6te.qvmf", document}, {"Patches/other.qvmf", "{}"}, {"._Fl\u00f6te.qvmf", ""}}, keys));
    // The archive stores the name with a single "ö" character, so the requested name differs in
    // its bytes. The document is still found, because neither the file in "Patches" nor the one
    // that starts with "._" counts as a second document.
    EXPECT_TRUE(file.loadAndDecryptIfNeeded(path + "/Flo\u0308te.qvmf", keys.publicText()));
    // The reported path is the one that was requested, not the spelling in the archive.
    EXPECT_EQ(file.getFilePath(), path + "/Flo\u0308te.qvmf");
}

TEST_F(MicPositionFile, FindsPatchAndFeatureFilesInTheFirstArticulationThatHasThem)
{
    file.loadData(document);
    // Both articulations are called "sus" and both have a patch file. The first one wins.
    EXPECT_EQ(file.getArticulationPatchDefinitionFilename("sus"), "First.qv");
    // The first "sus" has no legato options, so the search must go on to the second instead of
    // stopping at the first matching id.
    EXPECT_EQ(file.getArticulationZoneTypeFeatureDefinitionFilename("sus", 2), "Fast.qv");
    EXPECT_THAT([&] { file.getArticulationPatchDefinitionFilename("pizz"); },
                ThrowsMessage<QvFileError>(HasSubstr("Unable to find patch definition for articulation: pizz")));
    EXPECT_THAT([&] { file.getArticulationZoneTypeFeatureDefinitionFilename("sus", 3); },
                ThrowsMessage<QvFileError>(HasSubstr("feature definition for articulation: sus and zone type 3")));
    EXPECT_THROW(file.getArticulationZoneTypeFeatureDefinitionFilename("pizz", 2), QvFileError);
}

TEST_F(MicPositionFile, SavingTellsWhetherItWorked)
{
    file.loadData(document);
    // The folder doesn't exist. Saving reports this by returning false, not by throwing.
    EXPECT_FALSE(file.saveAndEncrypt(folder / "no folder/a.qvmf", ""));
    EXPECT_TRUE(file.saveAndEncrypt(folder / "a.qvmf", keys.publicText()));
    // A key was passed, but the file on the disk must still contain the plain text.
    EXPECT_EQ(test::readFile(folder / "a.qvmf"), file.getData());
}

TEST_F(MicPositionFile, LoadingAMergedPositionUnlocksItsSamplesForTheEngine)
{
    const auto samples = put("a.qvarc", test::sealedArchive({{"C3.qvsound", "sound"}}, keys));
    const auto metadata = put("a.qvmeta", test::plainArchive({{"a.qvmf", with("samplesKey", keys.publicText())},
                                                              {"INDEX", test::indexRecords(samples, keys)}}));
    // The path is relative to "Patches" in the metadata archive and uses backslashes. The first
    // ".." leads to the archive "a.qvmeta", the second to the folder around it, and from there the
    // path goes into "a.qvarc".
    const auto sample = metadata + "/Patches/..\\..\\a.qvarc\\C3.qvsound";
    // This must come before the document is loaded. It proves that the sample is locked at first,
    // so that the successful read below is due to loading.
    EXPECT_THROW(StreamingFilesystem::OpenFile(sample), securefilesystem::KeyError);

    // The metadata archive is plain, so it opens without a user key. The key for the samples comes
    // from the document inside it.
    EXPECT_TRUE(QvBackendFileManager::getInstance().loadMicPositionFile(metadata + "/a.qvmf")->isValid());
    EXPECT_EQ(StreamingFilesystem::ReadWholeFile(sample), "sound");
}

TEST_F(MicPositionFile, LoadingWithTheUsersKeyUnlocksPatchesAndImages)
{
    const auto userFile = QvBackendFileManager::getUserContextFilePath();
    test::writeFile(userFile, with("contentKey", keys.publicText(), R"({"apiKey": "key"})"));
    // `loadMicPositionFile` takes no key, so the content key has to be in the user context before
    // the call. The model keeps it in memory, which is why the file can be deleted on the next
    // line.
    QvUserContextModel::getInstance().loadFromFile();
    std::filesystem::remove(userFile);
    const auto metadata =
        put("a.qvmeta", test::sealedArchive({{"a.qvmf", document}, {"a.qv", "<group>"}, {"a.png", "\1\2"}}, keys));

    EXPECT_TRUE(QvBackendFileManager::getInstance().loadMicPositionFile(metadata + "/a.qvmf")->isValid());
    EXPECT_EQ(StreamingFilesystem::ReadWholeFile(metadata + "/a.qv"), "<group>");

    std::vector<std::uint8_t> image;
    // The file exists and is readable, but it isn't inside an archive, so the result is false.
    EXPECT_FALSE(QvMicPositionFile::loadArchivedImage(put("a.png", "outside"), image));
    EXPECT_FALSE(QvMicPositionFile::loadArchivedImage(metadata + "/b.png", image));
    EXPECT_TRUE(QvMicPositionFile::loadArchivedImage(metadata + "/a.png", image));
    EXPECT_THAT(image, ElementsAre(1, 2));
}

TEST_F(MicPositionFile, AnInstrumentDefinitionSortsItsFilesAndReportsInvalidOnes)
{
    // The files are passed in the order d, b, a, c, and two of them are invalid: d has no id for
    // the position, and the sort index of c isn't a number.
    const std::vector paths{put("d", with("micPositionSortIndex", "1", without("micPositionId"))), put("b", document),
                            put("a", with("micPositionSortIndex", "-1")), put("c", with("micPositionSortIndex", "x"))};
    const auto definition = QvBackendFileManager::getInstance().loadInstrumentDefinition(paths);

    EXPECT_EQ(definition->getInstrumentId(), "violins");
    std::string order;
    for (const auto& position : definition->getMicPositionFiles())
        order += position->getFilePath().back();
    // The sort index is -1 for a and 1 for d. The missing index of b and the unusable one of c
    // rank between them, as 0 would.
    EXPECT_EQ(order, "abcd");
    EXPECT_FALSE(definition->isValid());
    // The reports are joined in the sorted order. Only c and d, now at 2 and 3, contribute, so the
    // error of c comes first although d was passed first.
    EXPECT_EQ(definition->getValidationReport(), definition->getMicPositionFileAt(2)->getValidationReport() +
                                                     definition->getMicPositionFileAt(3)->getValidationReport());
}

TEST_F(MicPositionFile, AnInstrumentDefinitionNeedsReadableFilesWithASamplesKey)
{
    const auto& manager = QvBackendFileManager::getInstance();
    const auto good = put("good", document);
    // An empty list isn't an error. It gives a null pointer, which callers have to expect.
    EXPECT_EQ(manager.loadInstrumentDefinition({}), nullptr);
    EXPECT_TRUE(manager.loadInstrumentDefinition({good})->isValid());
    // The file without the key passes the schema, where this field is optional. Only building the
    // definition fails, and with a different exception than for unreadable files.
    EXPECT_THROW(manager.loadInstrumentDefinition({good, put("keyless", without("samplesKey"))}), InvalidJSONPathError);
    // A missing plain file and a missing archive take different ways through the loader, but both
    // must end in a `QvFileError` that contains the path.
    for (const auto* unreadable : {"missing", "missing.qvmeta/missing.qvmf"})
        EXPECT_THAT(
            [&] {
                manager.loadInstrumentDefinition({folder / unreadable, good});
            },
            ThrowsMessage<QvFileError>(HasSubstr(folder / unreadable)));
}
