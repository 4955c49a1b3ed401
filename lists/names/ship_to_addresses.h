// The ship-to addresses of a name, as its record holds them once somebody has asked for them. Their
// rows belong to a vendor, or to a customer and all its jobs, and any element for one of these may
// write them. So a record also knows how it has read them, and a save changes only what was changed
// here.
#pragma once

#include <cstdint>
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
    // Whether it is more than the choice of the default.
    bool ChangesTexts() const;
};

struct ShipToAddresses {
    using Changes = std::vector<ShipToChange>;

    // By their numbers.
    std::map<int, Address> list;
    std::int32_t defaultNumber = 0;
    // As they were read, by the ids of their rows.
    std::map<std::string, Address> read;
    std::int32_t readDefault = 0;
    // Whose rows they are: the name's own, or those of the customer at the top of its jobs.
    std::int32_t owner = 0;
    bool isRead = false;
    // Whether the next save writes what was changed.
    bool needsWriting = false;
    // The newest stamp of the rows when they were read.
    char timeStamp[20] = {};
    // As they were with the customer before this one, until any is edited here or saved. A person
    // may choose the wrong customer and then go back.
    std::shared_ptr<const ShipToAddresses> former = nullptr;
    // The default address, as the records of older files hold it.
    AddressBlock oldBlock = {};

    // What was changed and has been written, while that may be rolled back. Then it is to be
    // written again.
    struct Written {
        std::shared_ptr<const WriteFate> fate;
        Changes changes;

        bool operator==(const Written& other) const { return fate == other.fate; }
    };
    std::vector<Written> written;

    // Null when there is none.
    const Address* Find(long number) const;
    int FindFreeNumber() const;
    // The number of the address that needs no other beside it for this one: of that which it is a
    // copy of, or else of one that is like it. 0 when there is none.
    int FindSame(const Address& address) const;

    Changes GetChanges() const;
    // Makes changes of another reading here. One of an address that is gone brings it back; one
    // that gives an address a name that is taken adds a number to that.
    void Apply(const Changes& changes);

    bool HasLostChanges() const;
    bool MustBeWritten() const { return needsWriting || HasLostChanges(); }
    // After the addresses were read anew: makes the changes of the former reading here that the
    // file doesn't have.
    void CarryOver(const ShipToAddresses& former);

    // Changes stay as they are, for the save to make them in the newest rows.
    void TakeOver(const ShipToAddresses& before, const ShipToAddresses& newest);
    bool operator==(const ShipToAddresses& other) const;
    // Whether both show the same.
    bool IsLike(const ShipToAddresses& other) const;
};
