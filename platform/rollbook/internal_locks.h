// Internal locks on several elements, which are given back together.
#pragma once

#include <cstdlib>
#include <memory>
#include <vector>

#include "platform/basekit/configuration.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

class CInternalLock {
  public:
    // How often locks that another user holds are asked for: a setting, or else three times.
    static int GetInternalLockRetryCount() {
        const std::string setting = FileSystem::DCE::GetValue("internalLockRetryCount");
        return setting.empty() ? 3 : std::atoi(setting.c_str());
    }
};

class EdListInternalLockList {
  public:
    EdListInternalLockList() = default;
    EdListInternalLockList(const EdListInternalLockList&) = delete;
    EdListInternalLockList& operator=(const EdListInternalLockList&) = delete;
    ~EdListInternalLockList() {
        for (const auto& element : m_elements) element->ReleaseInternalLock();
    }

    bool Add(LockReturnInfoType* info, EdListTag* list, int recNum) {
        auto element = EdListInstantiateClass(list, recNum, featurePlain);
        if (!element || !element->AcquireInternalLock(info)) return false;
        m_elements.push_back(std::move(element));
        return true;
    }

  private:
    std::vector<std::unique_ptr<CAbstractEdListElement>> m_elements;
};
