// How banks write the company's names in what they send. An alias leads from such a text to a name,
// and follows that name. The functions that handle a change belong to the transaction that makes
// it, whose Commit answers a failure.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rollbook/element.h"

class FormWinTag;

namespace OnlineBanking {

class AliasMgr {
  public:
    // Aliases are alike whether capital or small.
    static Util::Status Add(const char* alias, int name);
    // The record number of the name; 0 for a text that is no alias.
    static int Find(const char* alias);
    static std::vector<std::string> GetAliases(int name);

    // A text that has become a name is no longer the alias of another one.
    static void HandleNameSave(const CAbstractEdListElement& name);
    static void HandleNameDelete(int name);
    static void HandleNameMerge(int merged, int survivor);
};

}  // namespace OnlineBanking

// For the application's windows of downloaded transactions, which offer names for them.
struct CNotifyDataOnlineName {
    enum Change { saved, deleted, merged };

    Change m_change;
    int m_name;
    int m_survivor = 0;
};
void OLB_HandleNameSave(int name);
void OLB_HandleNameDelete(int name);
void OLB_HandleNameMerge(int merged, int survivor);

// Lets a person change the aliases of the name that the form edits.
void DisplayOLBManageAliases(FormWinTag* form);
