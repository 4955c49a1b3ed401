// An element is deleted only while no list names it. One that also derives from this class may
// except some lists: their records keep its number, which no other element ever gets.
#pragma once

class EdListTag;

class MayStayNamed {
  public:
    virtual bool MayStayNamedIn(const EdListTag& list) const = 0;

  protected:
    ~MayStayNamed() = default;
};
