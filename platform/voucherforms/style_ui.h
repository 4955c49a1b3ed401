// A transaction form, as the combo box of ship-to addresses in it sees that.
#pragma once

class CStyleUI {
  public:
    // Lets a person add an address, whose name is left in `text`. False when none was added.
    virtual bool AddShipToAddress(char* text) = 0;

  protected:
    ~CStyleUI() = default;
};
