// The one road to the company file's data: prepared statements and transactions in a dialect that
// SQLite and PostgreSQL both understand. Nothing above this header knows which database it is.
//
// Texts are 8-bit Windows-1252 on this side and UTF-8 in the file, so that any SQL tool shows them
// as people typed them. No call throws: a statement keeps the status of its first failure, and
// every later call on it does nothing.
//
// A statement that fails dooms the transaction it runs in, as on any database server: the rest of
// that transaction fails too, and its Commit answers the failure and rolls back. What may fail
// without harm runs in an inner transaction of its own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"

namespace DBMgr {

// The code of a status that may succeed when tried again: another program is writing.
inline constexpr ResultCode busy = Result::Code(0x80070021);

class Statement {
  public:
    struct Prepared;

    Statement();
    // One that has failed before it was prepared.
    explicit Statement(Util::Status failure);
    Statement(std::unique_ptr<Prepared> prepared, Util::Status status);
    Statement(Statement&&) noexcept;
    Statement& operator=(Statement&&) noexcept;
    ~Statement();

    // Parameters count from 1, in the order of the question marks.
    void Bind(int parameter, std::int64_t value);
    void Bind(int parameter, double value);
    void BindText(int parameter, std::string_view text);
    void BindBytes(int parameter, std::span<const std::byte> bytes);
    void BindNull(int parameter);

    // True while there is a row to read; false at the end and on failure.
    bool Next();
    // Runs a statement that answers no rows. It can be bound and run again at once.
    Util::Status Run();
    // The same for one that has to write a row. Where it writes none, the file is damaged.
    Util::Status Write();
    // As Run, inside a transaction, whose Commit answers a failure.
    void RunInTransaction();
    // Ends the reading of rows; the statement can be bound and run again. Bound values stay.
    void Reset();
    const Util::Status& GetStatus() const { return m_status; }

    // Columns count from 0. Bytes live until the next call of Next, Reset or the destructor.
    std::int64_t GetInt(int column) const;
    double GetDouble(int column) const;
    bool IsNull(int column) const;
    std::string GetText(int column) const;
    // Writes at most size - 1 characters and always a terminator; answers the length written.
    std::size_t GetText(int column, char* buffer, std::size_t size) const;
    std::span<const std::byte> GetBytes(int column) const;

  private:
    bool Fails(int result);

    std::unique_ptr<Prepared> m_prepared;
    Util::Status m_status;
};

class Database;

// A transaction, or an inner one, was rolled back: whoever remembers what it has written since the
// beginning of the outermost one reads it again.
struct CNotifyDataRolledBack {
    const Database* m_database;
    Util::Status m_reason;  // a success when it was somebody's will
};

// Asked before the outermost transaction reaches the file. Whoever keeps what follows from other
// data, such as balances, writes it now; a refusal rolls everything back.
struct ApproveDataCommit {
    const Database* m_database;
};

struct TableColumn {
    std::string name;
    // Null, or a default, must do for the rows that a table had before it got the column.
    std::string type;
    // Or else they get the value of this expression.
    std::string inOlderRows = {};
};

class Database : public std::enable_shared_from_this<Database> {
  public:
    virtual ~Database() = default;

    // One statement. It is kept by its text, so preparing it again costs a look-up: put what
    // varies into parameters.
    virtual Statement Prepare(std::string_view sql) = 0;
    // Any number of statements that answer no rows.
    virtual Util::Status Execute(std::string_view sql) = 0;
    // The same inside a transaction, whose Commit answers a failure.
    void ExecuteInTransaction(std::string_view sql);
    // Makes the table where there is none. One that an earlier version of the program made gets the
    // columns that it lacks. `key` defines the columns that it always had.
    virtual Util::Status MakeTable(const std::string& name, const std::string& key,
                                   const std::vector<TableColumn>& columns) = 0;

    // Transactions nest: an inner one that is rolled back undoes only its own part, and what the
    // file keeps is decided by the outermost. While another program writes, Begin waits a few
    // seconds and then answers the status `busy`. A failed Commit has rolled back.
    virtual Util::Status Begin() = 0;
    virtual Util::Status Commit() = 0;
    virtual void Rollback() = 0;
    // Fails the open transactions, so that the outermost Commit answers the reason and rolls back.
    virtual void Doom(const Util::Status& reason) = 0;
    virtual bool InTransaction() const = 0;

    // A number that differs after another program has changed the file.
    virtual std::int64_t ForeignChanges() = 0;
    // A number that grows with each row that this program writes, whatever becomes of it.
    virtual std::int64_t OwnChanges() = 0;
};

}  // namespace DBMgr
