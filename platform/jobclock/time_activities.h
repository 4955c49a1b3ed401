// The times that people have worked. An activity knows as what its person worked.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rollbook/element.h"

class TimeActivityDataType {
  public:
    // The activities of a person, as whatever type of name they were done.
    static Util::Status Find(int name, std::vector<int>& ids);

    Util::Status Read(int id);
    // A new one gets its id.
    Util::Status Write();

    // Whatever the type of the name is.
    void SetEmployee(const CAbstractEdListElement& name) {
        m_name = name.GetRecNum();
        m_nameType = name.GetAbstractType();
    }

    int m_id = 0;
    int m_name = 0;
    short m_nameType = 0;
    int m_minutes = 0;
};
