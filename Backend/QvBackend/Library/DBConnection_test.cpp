#include "QvBackend/Library/DBConnection.h"

#include "QvBackend/Library/testing/TestLibrary.h"
#include "support/FileSizeLimit.h"

#include <gmock/gmock.h>
#include <juce_core/juce_core.h>
#include <sqlite3.h>

#include <fstream>

namespace Sampler
{
namespace
{

using test::named;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

struct LibrarySearch : testing::Test, test::TestLibrary
{
    QvLibraryModel::Instrument addInstalled(const std::string& id, const std::string& title)
    {
        const auto instrument = addInstrument(id);
        instrument->title.set(title);
        instrument->addMicPosition()->installed.set(true);
        return instrument;
    }
};

TEST_F(LibrarySearch, AnyQueryCanBeSearchedWithoutAnError)
{
    for (int number = 0; number < 150; ++number)
        addInstalled("i" + std::to_string(number), "Vol. 2 Men's");
    addInstalled("it's'); DROP TABLE search_index; --", "Surround 5.1");
    library.index();

    const std::pair<std::string, std::size_t> cases[] = {
        {"vol", 100},   {"Vol. 2", 100}, {"men's", 100},    {"VOL ", 100}, {"vol (", 100},
        {"\"vol", 100}, {"5.1", 1},      {"surround-5", 1}, {"sur 5", 0},  {"surround OR nothing", 1},
        {"", 0},        {" ", 0},        {"'", 0},          {"\"", 0},     {"(", 0},
        {"[", 0},       {"*", 0},        {"*reads ", 0},    {"AND", 0},
    };
    for (const auto& [query, hits] : cases)
        EXPECT_EQ(library.searchLibrary(query).size(), hits) << query;
    EXPECT_EQ(library.searchLibrary("5.1").at(0).instrumentId, "it's'); DROP TABLE search_index; --");
    EXPECT_THAT(reports.messages(), IsEmpty());
}

TEST_F(LibrarySearch, TheBestResultComesFirstEvenIfItWasAddedLast)
{
    for (int number = 0; number < 120; ++number)
        addInstalled("i" + std::to_string(number), "Something with a harp among many other things");
    addInstalled("best", "Harp");
    library.index();

    EXPECT_EQ(library.searchLibrary("harp").at(0).instrumentId, "best");
}

TEST_F(LibrarySearch, InstrumentsAreFoundByTheWordsOfTheirCollectionAndSeries)
{
    const auto instrument = addInstalled("violins", "Violins");
    instrument->addMicPosition();
    instrument->color.set(7);
    named(instrument->addArticulation(), "Pizzicato");
    library.series.at(0)->genre.set("Film");
    const auto collection = named(library.tryGetCollectionWithId("violins"), "strings");
    collection->city.set("Berlin");
    named(collection->addInstrument(), "Uninstalled")->addMicPosition();
    library.index();

    const auto hits = library.searchLibrary("film berlin violins pizz");
    ASSERT_THAT(hits, SizeIs(1));
    EXPECT_EQ(hits[0].seriesId, "violins");
    EXPECT_EQ(hits[0].collectionId, "strings");
    EXPECT_EQ(hits[0].resultDataText, JSONData(R"({"City": "Berlin", "Studio": "", "MicPositionNumber": 2,
        "Title": "Violins", "Subtitle": "", "Color": 7,
        "ArticulationTitles": [{"Id": "Pizzicato", "Title": "Pizzicato"}]})")
                                          .getData());
    EXPECT_THAT(library.searchLibrary("uninstalled"), IsEmpty());

    library.reset();
    library.index();
    EXPECT_THAT(library.searchLibrary("violins"), IsEmpty());
}

TEST_F(LibrarySearch, AWritableLibraryIndexesMissingInstrumentsWhenItIsLoaded)
{
    addInstalled("violins", "Violins");
    library.saveToFileAndIndex();
    addInstalled("harp", "Harp");
    library.saveToFile();
    EXPECT_THAT(library.searchLibrary("harp"), IsEmpty());

    const QvLibraryModel restarted;
    EXPECT_THAT(restarted.searchLibrary("harp"), SizeIs(1));
    EXPECT_THAT(reports.messages(), IsEmpty());
}

TEST(IndexConnection, OpensWhenNeededAndAgainAfterAFailureOrClosing)
{
    const test::TempDir folder;
    test::writeFile(folder / "later", "in the way");
    QvIndexDBConnection connection(folder / "later/Index.db");
    EXPECT_THAT(connection.getSearchRankedResults(" - "), IsEmpty());
    EXPECT_THAT([&] { connection.getSearchRankedResults("harp"); },
                testing::ThrowsMessage<QvIndexDBError>(HasSubstr("Database could not be opened!")));

    std::filesystem::remove(folder / "later");
    EXPECT_THAT(connection.getSearchRankedResults("harp"), IsEmpty());

    QvIndexEntry entry{"harp"};
    connection.rebuild([&] { connection.insertRow(entry, true); });
    EXPECT_EQ(connection.close(), 0);
    EXPECT_THAT(connection.getSearchRankedResults("harp"), SizeIs(1));
}

TEST(IndexConnection, ARebuildReplacesADamagedFile)
{
    constexpr int pageSize = 4096;
    for (const int damagedPage : {0, 1, 2, 3})
    {
        const test::TempDir folder;
        QvIndexDBConnection connection(folder / "Index.db");
        QvIndexEntry entry{"harp"};
        const auto insert = [&] { connection.insertRow(entry, true); };
        EXPECT_FALSE(connection.isBuiltFrom(insert));
        connection.rebuild(insert);
        EXPECT_TRUE(connection.isBuiltFrom(insert));
        connection.close();
        std::fstream(folder / "Index.db").seekp(damagedPage * pageSize) << std::string(pageSize, 'x');

        EXPECT_FALSE(connection.isBuiltFrom(insert)) << damagedPage;
        ASSERT_NO_THROW(connection.rebuild(insert)) << damagedPage;
        EXPECT_THAT(connection.getSearchRankedResults("harp"), SizeIs(1)) << damagedPage;
    }
}

int refuseLock(int, int, ...)
{
    errno = EACCES;
    return -1;
}

TEST(IndexConnection, WorksOnFileSystemsWithoutLocks)
{
    const test::TempDir folder;
    auto* const files = sqlite3_vfs_find("unix");
    files->xSetSystemCall(files, "fcntl", reinterpret_cast<sqlite3_syscall_ptr>(refuseLock));
    const juce::ScopeGuard end{[&] { files->xSetSystemCall(files, "fcntl", nullptr); }};

    for (const bool isBuilt : {false, true})
    {
        QvIndexDBConnection connection(folder / "Index.db");
        QvIndexEntry entry{"harp"};
        const auto insert = [&] { connection.insertRow(entry, true); };
        EXPECT_EQ(connection.isBuiltFrom(insert), isBuilt);
        if (!isBuilt)
            connection.rebuild(insert);
        EXPECT_THAT(connection.getSearchRankedResults("harp"), SizeIs(1));
    }
}

TEST(IndexConnection, ASearchFailsWhileAnotherConnectionLocksTheDatabase)
{
    const test::TempDir folder;
    QvIndexDBConnection writer(folder / "Index.db"), reader(folder / "Index.db");
    QvIndexEntry entry{"harp"};
    writer.rebuild([&] { writer.insertRow(entry, true); });

    ASSERT_TRUE(writer.execQueryWithoutResults("BEGIN EXCLUSIVE;"));
    EXPECT_THROW(reader.getSearchRankedResults("harp"), QvIndexDBError);
    ASSERT_TRUE(writer.execQueryWithoutResults("COMMIT;"));
    EXPECT_THAT(reader.getSearchRankedResults("harp"), SizeIs(1));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path()), {}), 1);
}

TEST(IndexConnection, ARebuildOnAFullDiskNamesTheReason)
{
    const test::TempDir folder;
    QvIndexDBConnection connection(folder / "Index.db");
    connection.rebuild([] {});

    const test::FileSizeLimit disk(0);
    EXPECT_THAT([&] { connection.rebuild([] {}); }, testing::ThrowsMessage<QvIndexDBError>(HasSubstr("disk")));
}

TEST(IndexConnection, OtherConnectionsSeeARebuildOnlyWhenItHasEnded)
{
    const test::TempDir folder;
    QvIndexDBConnection writer(folder / "Index.db");
    QvIndexDBConnection reader(folder / "Index.db");
    const auto insertAndFail = [&]
    {
        QvIndexEntry entry{"harp"};
        writer.insertRow(entry, true);
        EXPECT_THAT(reader.getSearchRankedResults("harp"), IsEmpty());
        throw std::range_error("Half-way.");
    };

    EXPECT_THROW(writer.rebuild(insertAndFail), std::range_error);
    EXPECT_THAT(reader.getSearchRankedResults("harp"), SizeIs(1));
}

} // namespace
} // namespace Sampler
