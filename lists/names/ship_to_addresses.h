// The ship-to addresses of a name, as its record holds them once somebody has asked for them. Their
// rows belong to a vendor, or to a customer and all its jobs, and any element for one of these may
// write them. A job can also get another customer, while it is edited even several times. So a
// record keeps only what was changed, and with which customer. Whenever the name has another one,
// and when it is saved, its addresses are made anew: from the newest rows, what the name takes
// along, and all that was changed, in its order.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "lists/names/address.h"
#include "platform/rollbook/write_fate.h"

struct ShipToChange {
    // Without a number there was no address, or there is none any more.
    Address before = {}, now = {};
    bool wasDefault = false;
    bool isDefault = false;

    bool Adds() const { return before.GetRecNum() == 0; }
    bool Removes() const { return now.GetRecNum() == 0; }
    bool IsOfRow() const { return *before.GetAbmId(); }
    bool ChangesLines() const;
    // Whether it is more than the choice of the default.
    bool ChangesTexts() const;
    bool Chooses() const { return isDefault && !wasDefault; }
    bool Unchooses() const { return wasDefault && !isDefault; }
};

// What was changed while the name had one customer.
struct ShipToStay {
    int owner = 0;
    // Whether the name had that customer in the file, too. Then it takes the default along.
    bool isAtHome = false;
    std::vector<ShipToChange> changes = {};
    // Null until it is written; what is lost then is to be written again.
    std::shared_ptr<const WriteFate> fate = nullptr;

    bool IsLost() const { return fate && fate->state == WriteFate::lost; }
    bool operator==(const ShipToStay& other) const { return fate == other.fate; }
};

struct ShipToAddresses {
    using Changes = std::vector<ShipToChange>;
    using List = std::map<int, Address>;
    using Keys = std::map<std::string, Address>;
    using Ids = std::map<std::string, std::string>;
    // Gives an address that comes from elsewhere a name that none of these has.
    using GiveName = std::function<void(const ShipToAddresses& all, Address& address)>;

    // By their numbers.
    List list;
    std::int32_t defaultNumber = 0;
    // As the file has them, and as they were made from that for this name.
    Keys read, made;
    std::int32_t madeDefault = 0;
    // Whose rows they are: the name's own, or those of the customer at the top of its jobs.
    std::int32_t owner = 0;
    bool isAtHome = false;
    // Whether the name has got another parent since it was saved. It then takes addresses along to
    // another customer.
    bool isMoving = false;
    bool isRead = false;
    // Whether the next save writes what was changed.
    bool needsWriting = false;
    // The newest stamp of the rows when they were read.
    char timeStamp[20] = {};
    // What the addresses from elsewhere have become here, by the ids of both rows.
    Ids brought;
    // What was changed before these were made, until it is in the file for good.
    std::vector<ShipToStay> stays;
    // The default address, as the records of older files hold it.
    AddressBlock oldBlock = {};

    // Null when there is none.
    const Address* Find(long number) const;
    bool Contains(const std::string& key) const;
    int FindFreeNumber() const;
    // The number of the address that needs no other beside it for this one: of its copy, or else of
    // one that is like it. 0 when there is none.
    int FindSame(const Address& address) const;

    // Since these were made.
    Changes GetChanges() const { return CompareWith(made); }
    // What a save has to write. The default isn't in the rows.
    Changes GetRowChanges() const;
    // All that isn't in the file for good, with the changes since these were made if they are to be
    // written.
    std::vector<ShipToStay> GetStays() const;
    bool HasLostChanges() const;
    bool MustBeWritten() const { return needsWriting || HasLostChanges(); }

    // For these to be made: an address from elsewhere, which needs no copy where there is one. The
    // answer is its number here.
    int Bring(Address address, const GiveName& giveName);
    // Makes the changes here. One of an address that is gone brings it back; one that gives an
    // address a name that is taken adds a number to that.
    void Apply(const ShipToStay& stay, const GiveName& giveName);
    // Whatever follows was changed by the name's owner.
    void NoteMade();
    // For another record: all that differs from the rows is a change.
    void BecomeCopy();

    // Changes stay as they are, for the save to make them in the newest rows.
    void TakeOver(const ShipToAddresses& before, const ShipToAddresses& newest);
    bool operator==(const ShipToAddresses& other) const;
    // Whether both show the same.
    bool IsLike(const ShipToAddresses& other) const;

  private:
    Changes CompareWith(const Keys& before) const;
    int FindChanged(const ShipToChange& change, bool isHere) const;
};
