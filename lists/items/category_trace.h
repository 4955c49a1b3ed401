// Notes in the log that a function about categories is entered, and that it is left.
#pragma once

#include <string>

#include "platform/basekit/ops.h"

class CategoryTrace {
  public:
    explicit CategoryTrace(const char* function) : m_function(function) { Note("Entering "); }
    ~CategoryTrace() { Note("Exiting "); }
    CategoryTrace(const CategoryTrace&) = delete;
    CategoryTrace& operator=(const CategoryTrace&) = delete;

  private:
    void Note(const std::string& step) const {
        Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent,
                                  "INV_ENHANCEMENTS::" + step + m_function);
    }

    const char* const m_function;
};
