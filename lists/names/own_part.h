// Something that an element makes on first use and keeps to itself: a copy of the element starts
// without it, and an assignment leaves it. Only who calls Get needs its class.
#pragma once

#include <memory>

template <class Part>
class OwnPart {
  public:
    OwnPart() = default;
    OwnPart(const OwnPart&) {}
    OwnPart& operator=(const OwnPart&) { return *this; }

    // The arguments are those of its constructor.
    template <class... Arguments>
    Part& Get(Arguments... arguments) const {
        if (!m_part) m_part = std::make_shared<Part>(arguments...);
        return *m_part;
    }
    void Delete() { m_part.reset(); }

  private:
    mutable std::shared_ptr<Part> m_part;
};
