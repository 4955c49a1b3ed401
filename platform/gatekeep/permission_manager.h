// The rights that roles can grant. Most are fixed; those on bank registers follow the chart of
// accounts: each bank account has one, named by its full path below "Bank Registers".
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Gatekeep {

struct EntitlementDef {
    std::int32_t reserved[2] = {};
    std::int32_t id = 0;
    std::int32_t parent = 0;
    std::int32_t reserved16 = 0;
    std::int32_t value = 0;
    std::int32_t reserved24[2] = {};
};
static_assert(sizeof(EntitlementDef) == 32);

inline constexpr int bankRegisters = 100012;
inline constexpr char bankRegistersName[] = "Bank Registers";
inline constexpr int firstDynamicId = 300000;

// Every call answers 0 when it succeeded. Outside a database transaction each is one of its own.
class PermissionManager {
  public:
    int AddDynamicEntitlement(const char* name, const char* parentName);
    // What lies below goes along. An entitlement that has been renamed already is left alone.
    int UpdateDynamicEntitlement(const char* oldName, const char* newName);
    int DeleteDynamicEntitlement(const char* name);

    // For many at once: adds each by its own name and number, grants them to all roles, and then
    // tells the application that the rights are other ones.
    int AddDynamicEntitlementRapidly(const char* name, int id, int parentId, int value);
    int UpdateDynamicEntitlementForRolesInBatch(int firstId, int count);
    int Init();

    std::vector<EntitlementDef> GetEntitlements(int, int, bool) const;
    static const EntitlementDef* FindEntitlementDefById(const std::vector<EntitlementDef>& from,
                                                        int id);
    int GetNextDynamicEntId() const;

    // Everybody may see the registers that they weren't denied. A denial is kept with the record
    // number of the account, and so outlasts another name, place or type.
    int SetUserMay(int user, int account, bool may);
    std::vector<int> GetDeniedUsers(int account) const;
    bool MayCurrentUser(int account) const;
};

PermissionManager& GetThePermissionManager();

}  // namespace Gatekeep
