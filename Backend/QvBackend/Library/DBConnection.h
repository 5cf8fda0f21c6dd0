// The search index of the installed instruments: a table for full-text search (FTS5) in an SQLite database.

#pragma once

#include "QvBackend/Library/QvIndexEntry.h"
#include "QvBackend/Library/QvLibraryError.h"

#include <functional>
#include <mutex>
#include <string>
#include <vector>

struct sqlite3;

namespace Sampler
{

/// Thread-safe. All functions open the database if necessary. They throw `QvIndexDBError` if the database can't be
/// opened or read.
class QvIndexDBConnection
{
public:
    static constexpr std::size_t maxNumberOfResults = 100;

    static QvIndexDBConnection& instance();

    /// Uses "Index.db" in the application data folder.
    QvIndexDBConnection();
    explicit QvIndexDBConnection(std::string path);
    virtual ~QvIndexDBConnection();

    void open();
    /// Returns SQLite's result code.
    int close();

    /// Empties the table, and calls `insertRows` to fill it again. Other processes only see the new rows after
    /// `insertRows` has ended. If it throws an exception, the rows that it has inserted until then are kept. A damaged
    /// file is replaced.
    void rebuild(const std::function<void()>& insertRows);
    /// Returns true if the table already contains the rows that `insertRows` would insert. Doesn't change the table.
    bool isBuiltFrom(const std::function<void()>& insertRows);
    /// Calls replaceForbiddenChars() for the entry's search content, and inserts the row. If `leaveResultEmpty` is
    /// true, `resultData` isn't stored. Call this only inside `insertRows`.
    void insertRow(QvIndexEntry& entry, bool leaveResultEmpty);

    /// Returns the best results first. The last word of the query may be incomplete. If the query isn't valid for FTS5,
    /// searches for its words.
    std::vector<QvIndexEntry> getSearchRankedResults(const std::string& query);

    /// Deletes the table and creates an empty one.
    void initializeDB();
    void createIndexTable();
    void deleteIndexTable();

    /// Returns false if the statement fails. The statement must not contain text that the user has entered, because it
    /// isn't escaped.
    bool execQueryWithoutResults(const std::string& statement);

    /// Replaces apostrophes, hyphens, semicolons, colons and number signs with spaces.
    static void replaceForbiddenChars(std::string& text);

private:
    using RowCallback = std::function<void(const std::vector<std::string>& columns)>;

    /// Binds the texts to the parameters of the statement, and runs it. Returns SQLite's result code.
    int run(const std::string& statement, std::initializer_list<std::string_view> parameters = {},
            const RowCallback& onRow = {});
    void require(int result) const;
    int tryToRebuild(const std::function<void()>& insertRows);
    /// If the file system doesn't support file locks, closes the connection. When it is opened again, it doesn't use
    /// locks. Returns false if locks are supported, or if they were already switched off.
    bool disableFileLocks();
    std::string getChecksumText() const;
    void storeChecksum();
    bool isFileDamaged();
    void deleteFileIfDamaged();
    bool hasIndexTable();

    const std::string databaseFilePath;

    /// Recursive, because rebuild() keeps it locked while insertRow() is called.
    std::recursive_mutex mutex;
    sqlite3* database = nullptr;
    /// The checksum of all rows that were passed to insertRow() since the last call of rebuild() or isBuiltFrom().
    std::size_t checksum = 0;
    bool isComparing = false;
    bool hasDisabledFileLocks = false;
    std::string lastErrorMessage;
};

} // namespace Sampler
