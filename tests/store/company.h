// Company files to test with, each in a folder of its own that goes with the test.
#pragma once

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <string>

#include "platform/filewarden/company_file.h"

inline testing::AssertionResult Succeeds(const Util::Status& status) {
    return testing::AssertionResult(status.Succeeded()) << status.GetMessage();
}
#define EXPECT_OK(status) EXPECT_TRUE(Succeeds(status))
#define ASSERT_OK(status) ASSERT_TRUE(Succeeds(status))

class TemporaryFolder {
  public:
    TemporaryFolder() {
        std::string name = (std::filesystem::temp_directory_path() / "orvanta-XXXXXX").string();
        if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder");
        m_path = name;
    }
    ~TemporaryFolder() {
        std::error_code error;
        std::filesystem::remove_all(m_path, error);
    }
    std::string operator/(const std::string& name) const { return (m_path / name).string(); }

  private:
    std::filesystem::path m_path;
};

// While it lives, no file of this program can grow beyond so many bytes.
class FullDisk {
  public:
    explicit FullDisk(rlim_t bytes) {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit full{bytes, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }

  private:
    rlimit m_before;
};

// An open company file.
class CompanyTest : public testing::Test {
  protected:
    CompanyTest() {
        const Util::Status made = DBMgr::DBManager::Create(path);
        EXPECT_TRUE(made.Succeeded()) << made.GetMessage();
        Reopen();
    }
    ~CompanyTest() override { DBMgr::DBManager::Close(); }

    void Reopen() {
        DBMgr::DBManager::Close();
        const Util::Status opened = DBMgr::DBManager::Open(path, "Ann");
        EXPECT_TRUE(opened.Succeeded()) << opened.GetMessage();
    }
    static DBMgr::Database& Db() { return DBMgr::DBManager::GetActiveFileMgr()->GetDatabase(); }
    static std::int64_t Ask(const char* sql) {
        DBMgr::Statement statement = Db().Prepare(sql);
        EXPECT_TRUE(statement.Next()) << sql << ": " << statement.GetStatus().GetMessage();
        return statement.GetInt(0);
    }

    TemporaryFolder folder;
    const std::string path = folder / "books.orv";
};

// Another program: runs `work`, which reports through the pipe that it is given, until it is
// killed. Start it before this program opens the file that both use.
class OtherProgram {
  public:
    template <class Work>
    explicit OtherProgram(Work work) {
        int ends[2];
        if (pipe(ends) != 0) throw std::runtime_error("no pipe");
        m_id = fork();
        if (m_id == 0) {
            close(ends[0]);
            work(ends[1]);
            for (;;) pause();
        }
        close(ends[1]);
        m_reports = ends[0];
    }
    ~OtherProgram() {
        Kill();
        close(m_reports);
    }
    void Kill() {
        if (m_id <= 0) return;
        kill(m_id, SIGKILL);
        waitpid(m_id, nullptr, 0);
        m_id = 0;
    }
    // The next report, waiting for it; -1 when the program ended before it sent another.
    int Hear() {
        int report;
        return read(m_reports, &report, sizeof report) == sizeof report ? report : -1;
    }
    static void Tell(int pipe, int report) {
        if (write(pipe, &report, sizeof report) != sizeof report) _exit(1);
    }

  private:
    pid_t m_id;
    int m_reports;
};
