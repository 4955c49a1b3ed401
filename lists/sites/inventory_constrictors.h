// The conditions under which the application shows what belongs to its inventory features. They
// follow the preferences and the remote switches by themselves.
#pragma once

// Serial numbers, lot numbers, expiration dates and the report of stock by lot.
class SerialOrLotNumberConstrictorManager {
  public:
    static SerialOrLotNumberConstrictorManager* GetInstance();
    // The constrictors keep their states.
    void Destroy();
    // Registers those that nobody has yet, and updates all.
    void SetSerialOrLotNumberConstrictor();
    void UpdateSerialOrLotNumberConstrictor();
};

// Advanced inventory, and whether any of its features is on.
class AIConstrictorManager {
  public:
    static AIConstrictorManager* GetInstance();
    // Turns both off.
    void Destroy();
    void SetAIConstrictor();
    void UpdateAIConstrictor();
};
