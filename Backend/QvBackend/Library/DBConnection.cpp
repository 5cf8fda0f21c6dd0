#include "QvBackend/Library/DBConnection.h"

#include "Backend/Strings/StringUtils.h"
#include "QvBackend/Files/QvBackendFileManager.h"

#include <boost/container_hash/hash.hpp>
#include <juce_core/juce_core.h>
#include <sqlite3.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>
#include <utility>

namespace Sampler
{
namespace
{

constexpr auto ERROR_TITLE = "Indexing Error";

/// How long to wait if another process is using the database. For example, a search may have to wait while another
/// process rebuilds the index.
constexpr int BUSY_TIMEOUT_MS = 2000;

std::vector<std::string> readColumns(sqlite3_stmt* statement)
{
    std::vector<std::string> columns;
    for (int index = 0; index < sqlite3_column_count(statement); ++index)
    {
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, index));
        columns.emplace_back(text != nullptr ? text : "");
    }
    return columns;
}

/// Puts each word in quotation marks, so that FTS5 doesn't mistake it for an operator. Returns an empty text if there
/// are no words.
std::string quoteEachWord(const std::string& text)
{
    std::vector<std::string> words;
    std::istringstream stream(text);
    for (std::string word; stream >> word;)
    {
        StringUtils::replaceAll(word, "\"", "\"\"");
        words.push_back('"' + word + '"');
    }
    return StringUtils::join(words, " ");
}

/// Returns a different value after each restart of the computer. The value is part of the index's checksum, so after a
/// restart, the checksum no longer matches and the index is rebuilt. This is necessary because the database is never
/// flushed to the disk, so a power cut can damage it.
std::size_t hashBootId()
{
    std::ifstream file("/proc/sys/kernel/random/boot_id");
    std::string id;
    file >> id;
    return std::hash<std::string>()(id);
}

/// Returns true if the file system doesn't support file locks. This can happen with SMB, for example. SQLite then says
/// that even a new file is in use.
bool areFileLocksUnsupported(const std::string& databasePath)
{
    const auto path = databasePath + "-" + StringUtils::generateUUID();
    sqlite3* database = nullptr;
    sqlite3_open(path.c_str(), &database);
    const bool isBusy = sqlite3_exec(database, "BEGIN EXCLUSIVE;", nullptr, nullptr, nullptr) == SQLITE_BUSY;
    sqlite3_close(database);
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
    return isBusy;
}

} // namespace

QvIndexDBConnection& QvIndexDBConnection::instance()
{
    static QvIndexDBConnection connection;
    return connection;
}

QvIndexDBConnection::QvIndexDBConnection() : QvIndexDBConnection(QvBackendFileManager::getIndexDBFilePath()) {}

QvIndexDBConnection::QvIndexDBConnection(std::string path) : databaseFilePath(std::move(path)) {}

QvIndexDBConnection::~QvIndexDBConnection()
{
    close();
}

void QvIndexDBConnection::open()
{
    const std::lock_guard lock(mutex);
    if (database != nullptr)
        return;

    // Create the folder again if the user has deleted it while the player was running.
    std::error_code ignoredFolderError;
    std::filesystem::create_directories(std::filesystem::path(databaseFilePath).parent_path(), ignoredFolderError);
    if (sqlite3_open_v2(databaseFilePath.c_str(), &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE,
                        hasDisabledFileLocks ? "unix-none" : nullptr) != SQLITE_OK)
    {
        // Even if the call fails, it creates a handle that has to be closed.
        close();
        throw QvIndexDBError(ERROR_TITLE, "Database could not be opened!");
    }
    sqlite3_busy_timeout(database, BUSY_TIMEOUT_MS);
    // Don't wait for the disk. A busy disk could freeze the window, and if the database is lost in a power cut, it's
    // rebuilt.
    sqlite3_exec(database, "PRAGMA synchronous = OFF; PRAGMA cache_spill = OFF;", nullptr, nullptr, nullptr);
    // Keep the journal in memory. Without locks, another process could mistake a journal file for a leftover of a
    // crash, and undo our changes.
    if (hasDisabledFileLocks)
        sqlite3_exec(database, "PRAGMA journal_mode = MEMORY;", nullptr, nullptr, nullptr);
}

int QvIndexDBConnection::close()
{
    const std::lock_guard lock(mutex);
    return sqlite3_close(std::exchange(database, nullptr));
}

void QvIndexDBConnection::rebuild(const std::function<void()>& insertRows)
{
    const std::lock_guard lock(mutex);
    deleteFileIfDamaged();
    int result = tryToRebuild(insertRows);
    if (result == SQLITE_BUSY && disableFileLocks())
        result = tryToRebuild(insertRows);
    require(result);
}

int QvIndexDBConnection::tryToRebuild(const std::function<void()>& insertRows)
{
    const auto commit = [this]
    {
        const int result = run("COMMIT;");
        // If the commit fails, the transaction may stay open and keep the file locked. Closing the connection ends it.
        if (result != SQLITE_OK)
            close();
        return result;
    };

    require(run("BEGIN IMMEDIATE;"));
    try
    {
        initializeDB();
        checksum = hashBootId();
        storeChecksum();
        insertRows();
        storeChecksum();
    }
    catch (...)
    {
        commit();
        throw;
    }
    return commit();
}

bool QvIndexDBConnection::disableFileLocks()
{
    if (hasDisabledFileLocks || !areFileLocksUnsupported(databaseFilePath))
        return false;
    close();
    hasDisabledFileLocks = true;
    return true;
}

bool QvIndexDBConnection::isBuiltFrom(const std::function<void()>& insertRows)
{
    const std::lock_guard lock(mutex);
    if (isFileDamaged())
        return false;

    std::string stored;
    require(run("PRAGMA user_version;", {}, [&](const auto& columns) { stored = columns[0]; }));

    checksum = hashBootId();
    const juce::ScopedValueSetter comparing(isComparing, true);
    insertRows();
    return stored == getChecksumText();
}

void QvIndexDBConnection::insertRow(QvIndexEntry& entry, bool leaveResultEmpty)
{
    replaceForbiddenChars(entry.searchContent);
    const auto result = leaveResultEmpty ? std::string() : entry.resultData.getData();

    const std::initializer_list<std::string_view> columns{entry.searchContent, entry.seriesId, entry.collectionId,
                                                          entry.instrumentId, result};

    const std::lock_guard lock(mutex);
    for (const auto text : columns)
        boost::hash_combine(checksum, text);
    if (!isComparing)
        require(run("INSERT INTO search_index VALUES(?, ?, ?, ?, ?);", columns));
}

std::vector<QvIndexEntry> QvIndexDBConnection::getSearchRankedResults(const std::string& query)
{
    auto cleaned = query;
    replaceForbiddenChars(cleaned);
    const auto plainWords = quoteEachWord(cleaned);

    const std::lock_guard lock(mutex);
    if (plainWords.empty() || !hasIndexTable())
        return {};

    std::vector<QvIndexEntry> hits;
    const auto search = [&](const std::string& expression)
    {
        hits.clear();
        return run("SELECT * FROM search_index WHERE search_index MATCH ? ORDER BY rank LIMIT ?;",
                   {expression + "*", std::to_string(maxNumberOfResults)},
                   [&](const std::vector<std::string>& columns)
                   { hits.push_back(QvIndexEntry::createSearchResult(std::span(columns).first<5>())); });
    };

    // Don't pass on a query that begins with a star, because FTS5 treats it as a special command.
    const int result = cleaned.starts_with('*') ? SQLITE_ERROR : search(cleaned);
    require(result == SQLITE_ERROR ? search(plainWords) : result);
    return hits;
}

void QvIndexDBConnection::initializeDB()
{
    const std::lock_guard lock(mutex);
    deleteIndexTable();
    createIndexTable();
}

void QvIndexDBConnection::createIndexTable()
{
    const std::lock_guard lock(mutex);
    require(run("CREATE VIRTUAL TABLE search_index USING fts5(search_content,series_id UNINDEXED,"
                "collection_id UNINDEXED,instrument_id UNINDEXED,JSONresultData UNINDEXED);"));
}

void QvIndexDBConnection::deleteIndexTable()
{
    const std::lock_guard lock(mutex);
    require(run("DROP TABLE IF EXISTS search_index;"));
}

bool QvIndexDBConnection::execQueryWithoutResults(const std::string& statement)
{
    const std::lock_guard lock(mutex);
    return run(statement) == SQLITE_OK;
}

void QvIndexDBConnection::replaceForbiddenChars(std::string& text)
{
    constexpr std::string_view forbidden = "'-;:#";
    std::ranges::replace_if(
        text, [&](char character) { return forbidden.find(character) != forbidden.npos; }, ' ');
}

int QvIndexDBConnection::run(const std::string& statement, std::initializer_list<std::string_view> parameters,
                             const RowCallback& onRow)
{
    open();
    sqlite3_stmt* prepared = nullptr;
    int result = sqlite3_prepare_v2(database, statement.c_str(), -1, &prepared, nullptr);
    std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> finalizer(prepared, sqlite3_finalize);

    for (int number = 1; const auto text : parameters)
        if (result == SQLITE_OK)
            result = sqlite3_bind_text64(prepared, number++, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);

    if (result == SQLITE_OK)
        while ((result = sqlite3_step(prepared)) == SQLITE_ROW)
            if (onRow)
                onRow(readColumns(prepared));

    if (result == SQLITE_DONE)
        return SQLITE_OK;
    lastErrorMessage = sqlite3_errmsg(database);
    finalizer.reset();
    if (result == SQLITE_BUSY && sqlite3_get_autocommit(database) != 0 && disableFileLocks())
        return run(statement, parameters, onRow);
    return result;
}

void QvIndexDBConnection::require(int result) const
{
    if (result != SQLITE_OK)
        throw QvIndexDBError(ERROR_TITLE, lastErrorMessage);
}

/// Returns the checksum as text for an SQL statement. Only uses its lower 32 bits, because it's stored in the
/// `user_version` field of the database, which has 32 bits.
std::string QvIndexDBConnection::getChecksumText() const
{
    return std::to_string(static_cast<std::int32_t>(checksum));
}

void QvIndexDBConnection::storeChecksum()
{
    require(run("PRAGMA user_version = " + getChecksumText() + ";"));
}

bool QvIndexDBConnection::isFileDamaged()
{
    bool hasFaults = false;
    const int result = run("PRAGMA quick_check(1);", {}, [&](const auto& columns) { hasFaults = columns[0] != "ok"; });
    return hasFaults || result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
}

/// Deletes the database if its file is damaged, because a rebuild can't repair it. Nothing is lost, because the index
/// only contains data from the library.
void QvIndexDBConnection::deleteFileIfDamaged()
{
    if (!isFileDamaged())
        return;

    close();
    std::error_code ignoredRemovalError;
    std::filesystem::remove(databaseFilePath, ignoredRemovalError);
}

/// Returns false if the library has never been indexed.
bool QvIndexDBConnection::hasIndexTable()
{
    bool found = false;
    require(run("SELECT 1 FROM sqlite_master WHERE name = 'search_index';", {}, [&](const auto&) { found = true; }));
    return found;
}

} // namespace Sampler
