// What a person is told after the current operation when a lock was refused. Make one with `new`.
#pragma once

#include <string>

#include "platform/hostframe/app_msg.h"

class EdListTag;
class FormWinTag;

// `holder` is the answer of WhoHasTheLock.
class DelayedEdListInUseMsg : public AppMsg {
  public:
    DelayedEdListInUseMsg(std::string holder, const EdListTag*, int)
        : m_holder(std::move(holder)) {}
    void ProcessMsg() override;

  private:
    std::string m_holder;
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
    DelayedEdListDeleteNCloseMsg(FormWinTag* form, const EdListTag*) : m_form(form) {}
    void ProcessMsg() override;

  private:
    FormWinTag* m_form;
};
