#pragma once

// Comes with a transaction that is made without its form. Programs derive their own, to answer what
// transactions of theirs may ask.
class TXNConfirm {
  public:
    virtual ~TXNConfirm() = default;
};

// Comes with the sales that are made from memorized ones.
class CStandingOrdersConfirm : public TXNConfirm {};
