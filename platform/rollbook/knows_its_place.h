// A repair brings what has lost its place to the top level. An element class that also derives from
// this one can tell it more.
#pragma once

class KnowsItsPlace {
  public:
    // The element at the top level to which this one belongs, wherever a damaged file has put it. 0
    // when only a person can tell.
    virtual int FindLostWhole() const { return 0; }
    // Where the preferences may have taken levels from the list: the deepest that it ever had. What
    // lies there stays.
    virtual short GetDeepestLevel() const { return 0; }

  protected:
    ~KnowsItsPlace() = default;
};
