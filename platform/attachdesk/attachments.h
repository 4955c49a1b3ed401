// Documents that are attached to list elements. Each knows the element by list, record number and
// full name, and has to follow when the element is renamed, moved, merged or deleted.
#pragma once

#include <string>

#include "platform/rollbook/element_ref.h"

// What the document management knows of an element.
struct ContextInfo {
    explicit ContextInfo(const CAbstractEdListElement& element);

    ElementRef element;
    std::string fullName;
};

// Of an account it knows no more than that.
using ContextAccountInfo = ContextInfo;

// The application's dialog in which a person attaches documents to an account and removes them.
class AttachDialogForm {
  public:
    // `hasAttachments` becomes what holds afterwards; it stays when the dialog can't be shown.
    static void Display(const ContextAccountInfo& account, bool& hasAttachments);
};

namespace DocManUtil {
// Tells once how to reach the documents, in a company that keeps any.
void ShowOneTimeMessage();
}  // namespace DocManUtil

class DocManStatusMgr {
  public:
    // From a company's first document on.
    static bool GetDocManActivatedState();
};

class AttachmentContext {
  public:
    // The element was changed since `before`; null when that isn't known.
    void PersistChangesIfNeeded(const AttachmentContext* before) const;
    void ReflectOVDelete() const;

    // Between the two, which nest, the application's copy of the documents in the cloud waits. The
    // last end answers whether it has missed a change.
    static void BeginBlockingCloudUpdates();
    static bool EndBlockingCloudUpdates();

  protected:
    explicit AttachmentContext(const CAbstractEdListElement& element) : m_info(element) {}

    ContextInfo m_info;
};

class EdListAttachmentContext : public AttachmentContext {
  public:
    explicit EdListAttachmentContext(const CAbstractEdListElement& element)
        : AttachmentContext(element) {}

    // Whether something changed that the documents of its parts show too.
    bool ContextInheritedDataChanged(const EdListAttachmentContext& before) const {
        return m_info.fullName != before.m_info.fullName;
    }
    // Answers whether there were documents to move.
    bool ReflectOVMerge(const CAbstractEdListElement& survivor) const;
};

// Blocks the updates while it lives, and then has the application catch up with what it has missed.
class BlockedCloudUpdates {
  public:
    BlockedCloudUpdates() { AttachmentContext::BeginBlockingCloudUpdates(); }
    ~BlockedCloudUpdates();
    BlockedCloudUpdates(const BlockedCloudUpdates&) = delete;
    BlockedCloudUpdates& operator=(const BlockedCloudUpdates&) = delete;
};
