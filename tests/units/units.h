// A company whose items have several units, with one set and an item that is counted in it.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/units/el_cunit.h"
#include "lists/units/uomunitdata.h"
#include "platform/formsmith/table.h"
#include "platform/hostframe/notifications.h"
#include "tests/lists/lists.h"

// Starts each test with the set "Count" and the item "Eggs" already stored. The int members are
// record numbers, from which Unit() loads a fresh object. The helpers report with EXPECT, so a
// test runs on after a failed setup step and later failures may follow from it.
class UnitSetTest : public ListTest {
  protected:
    using UnitData = UOMWizards::UOMUnitData;

    static BalType Qty(const char* text) {
        BalType read;
        EXPECT_TRUE(ReadField(text, quantityFormat, read)) << text;
        return read;
    }
    static void SetMode(UomFeatureType mode) {
        EXPECT_OK(PrefsChange([=](PrefsTag& preferences) { preferences.SetUoMFeature(mode); }));
    }
    static CUnit Unit(int recNum) { return CUnit(recNum, featurePlain); }
    static int Find(const char* fullName) {
        return EdListStringToItem(GetUnitListPtr(), fullName, 0, searchExact);
    }
    // The first unit is the base unit.
    static ResultCode Create(int& set, const char* name, std::vector<UnitData> units) {
        // The pointers lead into the by-value parameter and are valid only until this function
        // returns. The list needs at least one entry, because units[0] is read unconditionally.
        std::vector<UnitData*> related;
        for (std::size_t at = 1; at < units.size(); ++at) related.push_back(&units[at]);
        return CUnit::CreateNewUnitSet(set, name, UOM_TYPE_COUNT, units[0], related,
                                       UOM_CREATE_VISIBLE);
    }
    static int AddSet(const char* name, std::vector<UnitData> units) {
        int set = 0;
        EXPECT_EQ(Create(set, name, units), Result::ok);
        return set;
    }
    // The leading true puts the unit in the set; with false it is left out.
    static UnitData Data(const char* name, const char* abbreviation, const char* ratio = "1") {
        return {true, name, abbreviation, Qty(ratio)};
    }
    static int AddItem(const char* name, int unitSet) {
        CItem added(0, featurePlain);
        added.SetName(name);
        EXPECT_EQ(added.SetUnitSet(Unit(unitSet)), Result::ok);
        // The item is given no account, so this has to come before the save.
        AllowItemsWithoutAccounts();
        EXPECT_EQ(added.Save(), Result::ok);
        return added.GetRecNum();
    }
    // "each=1 -box[1]=6": an inactive unit has a minus.
    static std::string UnitsOf(int unitSet) {
        std::string text;
        // Inactive units are included, so that one made inactive can be told from one deleted.
        for (const int recNum : Unit(unitSet).GetStoredUnits(withHidden)) {
            const CUnit unit = Unit(recNum);
            text += std::string(text.empty() ? "" : " ") + (unit.GetIsHidden() ? "-" : "") +
                    unit.GetName() + "=" + WriteField(unit.GetRatio(), 0);
        }
        return text;
    }
    // Until it is dropped, no unit with this name can be written.
    static void BreakUnit(const std::string& name) {
        // The trigger's name is fixed, so a second call fails until the first trigger is dropped.
        // It fires on inserts alone; updates of stored units still pass.
        EXPECT_OK(Db().Execute("CREATE TRIGGER broken BEFORE INSERT ON units WHEN new.name = '" +
                               name + "' BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
    }
    static TeskTableTag& TableOf(FormWinTag& form, short object) {
        return *form.Find(object)->rows;
    }

    // The body runs after the member initialisers below, so the set and the item already exist
    // when the mode is set.
    UnitSetTest() {
        CNotify<CNotifyInitMod>::NotifyAll({});
        SetMode(UOM_ADVANCED);
    }

    // Members are initialised in the order of declaration: the set, the units looked up in it,
    // then the item that needs it. Reordering them would search for units before they exist.
    const int set =
        AddSet("Count", {Data("each", "ea"), Data("box", "bx", "6"), Data("dozen", "dz", "12")});
    const int each = Find("Count:each"), box = Find("Count:box"), dozen = Find("Count:dozen");
    const int item = AddItem("Eggs", set);
};
