// What a person is told after the current operation when a lock was refused. Make one with `new`.
#pragma once

#include <string>

#include "platform/hostframe/app_msg.h"

class EdListTag;
class FormWinTag;

// `holder` is the answer of WhoHasTheLock.
class DelayedEdListInUseMsg : public AppMsg {
  public:
    enum Kind : int { element = 0, wholeList = 1 };

    // What it says, for the log.
    static std::string GetText(const std::string& holder, EdListTag* list, int kind);

    DelayedEdListInUseMsg(std::string holder, EdListTag* list, int kind)
        : m_holder(std::move(holder)), m_list(list), m_kind(kind) {}
    void ProcessMsg() override;

  private:
    std::string m_holder;
    EdListTag* m_list;
    int m_kind;
};

// The record was changed by another user; the form shows it as it is now.
class DelayedEdListItemChangedMsg : public AppMsg {
  public:
    DelayedEdListItemChangedMsg(FormWinTag*, const EdListTag*) {}
    void ProcessMsg() override;
};

// The record was deleted by another user: tells it and closes the form.
class DelayedEdListDeleteNCloseMsg : public AppMsg {
  public:
    DelayedEdListDeleteNCloseMsg(FormWinTag* form, const EdListTag*);
    void ProcessMsg() override;
};
