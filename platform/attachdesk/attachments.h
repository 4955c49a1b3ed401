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

namespace DocManUtil {
// Tells once how to reach the documents, in a company that keeps any.
void ShowOneTimeMessage();
}  // namespace DocManUtil

class AttachmentContext {
  public:
    explicit AttachmentContext(const CAbstractEdListElement& element) : m_info(element) {}

    // The element was changed since `before`; null when that isn't known.
    void PersistChangesIfNeeded(const AttachmentContext* before) const;
    // Whether something changed that the documents of its parts show too.
    bool ContextInheritedDataChanged(const AttachmentContext& before) const {
        return m_info.fullName != before.m_info.fullName;
    }
    void ReflectOVDelete() const;
    void ReflectOVMerge(const CAbstractEdListElement& survivor) const;

  private:
    ContextInfo m_info;
};
