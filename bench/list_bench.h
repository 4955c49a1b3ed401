// What is measured of any list, in a company file of its own. Where the list has levels, every
// tenth element has the nine after it as its parts. Names come in no order.
#pragma once

#include <memory>
#include <string>

#include "bench/figures.h"
#include "bench/plain.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"

class ListBench {
  public:
    ListBench(EdListTag* list, const std::string& folder, int length, Figures& figures);
    virtual ~ListBench();
    void Run();

  protected:
    using Element = std::unique_ptr<CAbstractEdListElement>;
    static constexpr int family = 10;
    // Of steps that use up their elements, and of those that can be repeated at will.
    static constexpr int elementRounds = 31, manyRounds = 301;

    // What a new element has besides its name.
    virtual void Complete(CAbstractEdListElement&) {}
    // What a company has besides the list's elements.
    virtual void FillMore() {}
    virtual void MeasureWholeList();
    virtual void MeasureOneElement();
    void MeasureWholeListAndMemory();

    static DBMgr::Database& Db() { return DBMgr::DBManager::GetActiveFileMgr()->GetDatabase(); }
    Element Get(int recNum) const;
    std::string GetPlainQuery() const;
    // With a name that no other has.
    Element MakeNew(int parent);
    static int Save(CAbstractEdListElement& element);
    // One from anywhere in the list, in each round another: one with parts, where the list has
    // levels, and one without.
    int Whole(int round) const {
        return m_first + round * (m_length / family / elementRounds) * family;
    }
    int Leaf(int round) const { return Whole(round) + 1; }
    // A change counts up to the moment at which the list's first row is there again. Its measure is
    // a plain transaction that changes one short row, the same for every length: what else the
    // machine is doing can triple the time of either.
    void MeasureChange(const char* what, const std::function<void(int round)>& change,
                       int rounds = elementRounds);

    EdListTag* const m_list;
    const int m_length;
    // Quick work can't be measured steadily in a few rounds. In a long list only some of it is
    // slow.
    static constexpr int quickRounds = 51;
    const int m_listRounds = m_length < 100'000 ? quickRounds : 9;
    int m_first = 0;  // the list may have made elements of its own before
    Figures& m_figures;
    std::unique_ptr<Plain> m_plain;  // works on a copy of the company file

  private:
    std::string NextName();
    void Fill();
    void Open();
    void ReadFirstRow() const;
    void Rename(int recNum);
    void Move(int recNum, int parent);

    const std::string m_path, m_copy;
    bool m_hasLevels = false;
    std::int64_t m_names = 0;
};

// With the transactions of many years: ten lines for each account.
std::unique_ptr<ListBench> MakeAccountBench(const std::string& folder, int length,
                                            Figures& figures);
// Customers and their jobs, each with an address, a phone number and an e-mail address.
std::unique_ptr<ListBench> MakeNameBench(const std::string& folder, int length, Figures& figures);
// Services, each with an account, a description and a price.
std::unique_ptr<ListBench> MakeItemBench(const std::string& folder, int length, Figures& figures);
