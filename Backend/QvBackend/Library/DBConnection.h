// The full-text index of the installed instruments: one FTS5 table in an SQLite database.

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

/// Any thread may call. Whatever needs the database opens it, and throws `QvIndexDBError` when it fails.
class QvIndexDBConnection
{
public:
    static constexpr std::size_t maxNumberOfResults = 100;

    static QvIndexDBConnection& instance();

    /// To "Index.db" in the application data folder.
    QvIndexDBConnection();
    explicit QvIndexDBConnection(std::string path);
    virtual ~QvIndexDBConnection();

    void open();
    /// SQLite's result code.
    int close();

    /// Empties the table and runs `insertRows`, in one transaction: no search sees a half-filled table. When that
    /// throws, the rows so far are kept. A damaged file is replaced.
    void rebuild(const std::function<void()>& insertRows);
    /// Whether a rebuild would change nothing. The rows that `insertRows` gives are only compared.
    bool isBuiltFrom(const std::function<void()>& insertRows);
    /// Cleans the entry's search content and stores the row.
    void insertRow(QvIndexEntry& entry, bool leaveResultEmpty);

    /// The best hits first. The last word is a prefix. What FTS5 can't read as a query is searched as plain words.
    std::vector<QvIndexEntry> getSearchRankedResults(const std::string& query);

    /// Drops the table and creates it anew.
    void initializeDB();
    void createIndexTable();
    void deleteIndexTable();

    /// For fixed statements only.
    bool execQueryWithoutResults(const std::string& statement);

    /// Each of ' - ; : # becomes a blank.
    static void replaceForbiddenChars(std::string& text);

private:
    using RowCallback = std::function<void(const std::vector<std::string>& columns)>;

    /// Binds the texts to the statement's parameters and runs it. Answers SQLite's result code.
    int run(const std::string& statement, std::initializer_list<std::string_view> parameters = {},
            const RowCallback& onRow = {});
    void require(int result) const;
    int tryToRebuild(const std::function<void()>& insertRows);
    /// From now on, if the file system refuses them. False if it doesn't, or if that was known.
    bool doWithoutLocks();
    std::string getChecksumText() const;
    void storeChecksum();
    bool isFileDamaged();
    void deleteFileIfDamaged();
    bool hasIndexTable();

    const std::string databaseFilePath;

    /// Recursive, since a rebuild holds it while the rows are inserted.
    std::recursive_mutex mutex;
    sqlite3* database = nullptr;
    /// Of the rows since the last rebuild or comparison began.
    std::size_t checksum = 0;
    bool isComparing = false;
    bool isWithoutLocks = false;
    std::string lastErrorMessage;
};

} // namespace Sampler
