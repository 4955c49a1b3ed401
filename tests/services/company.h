// A company file of its own for each test, gone afterwards.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "platform/filewarden/company_file.h"

class CompanyTest : public testing::Test {
  protected:
    void SetUp() override {
        // mkdtemp writes over the six X characters in place, so it needs a string of its own that
        // can be changed.
        std::string folder = (std::filesystem::temp_directory_path() / "orvantaXXXXXX").string();
        ASSERT_NE(mkdtemp(folder.data()), nullptr);
        m_folder = folder;
        m_path = (m_folder / "company.ovw").string();
        ASSERT_TRUE(DBMgr::DBManager::Create(m_path).Succeeded());
        Reopen();
    }
    void TearDown() override {
        // The file is closed before its folder is removed, so nothing is deleted while still in
        // use.
        DBMgr::DBManager::Close();
        std::filesystem::remove_all(m_folder);
    }
    // Closes first, so it serves both for the first opening in SetUp and for reading back from
    // disk in the middle of a test.
    void Reopen() {
        DBMgr::DBManager::Close();
        const Util::Status opened = DBMgr::DBManager::Open(m_path, "Ada");
        ASSERT_TRUE(opened.Succeeded()) << opened.GetMessage();
    }
    static DBMgr::Database& GetDatabase() {
        return DBMgr::DBManager::GetActiveFileMgr()->GetDatabase();
    }

    std::filesystem::path m_folder;
    std::string m_path;
};
