// The list of units of measure as the engine drives it. A set is changed in its editor, whichever
// of its units was asked for; a new set comes from a wizard, a new unit of a set from a small form.
#include <algorithm>

#include "frame/refused_setters.h"
#include "lists/units/el_cunit.h"
#include "lists/units/uomeditset.h"
#include "lists/units/uomnewsimplewizard.h"
#include "lists/units/uomorvaadd.h"
#include "platform/basekit/column_texts.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/currency_format.h"
#include "platform/vendormatch/alternate_vendors.h"

using Util::Ops::Verify;

namespace {

using UnitCall = ListCall<CUnit>;

// -- The field dictionary

namespace UnitField {
// IsFieldHidden lists these fields by their bare numbers, so a field that is added or renumbered
// here has to be changed in its table as well.
enum : short {
    hidden = 1,
    parent = 2,
    name = 3,
    created = 4,
    modified = 6,
    baseUnit = 8,
    purchaseUnit = 9,
    salesUnit = 10,
    shippingUnit = 11,
    imported = 12,
    parentNumber = 13,
    ratio = 14,
    nameAndAbbreviation = 15,
    ratioInBaseUnits = 16,
    isSet = 17,
    hiddenWithSet = 18,
};
}

// The text is copied into a std::string because the CUnit made here lasts only until the return; a
// pointer into it would be left dangling.
std::string DescribeUnit(int recNum, CUnit::AdornmentContext context) {
    return CUnit(recNum, featurePlain).AdornNameAndAbbreviation(context).c_str();
}

// Fields declared as computed have no place in the record. Their values come through either
// GetString to AppendComputed, so a new computed field needs both an entry in InitEntries and a
// case there.
class ElUnitComponent final : public ListComponent<CUnit> {
  public:
    explicit ElUnitComponent(EdListTag* list) : ListComponent(list, 0) {}

    bool InitEntries() override {
        using namespace UnitField;
        constexpr short importedOrNot = 15112;
        const short units = CUnit::info.dictionary;
        // Builds the entry of a computed text. The defaults suit the unit names; ratioInBaseUnits
        // passes a width of 61 and a usage of 2 in place of 31 and 6.
        const auto text = [](short field, int label, short dictionary = 0, short width = 31,
                             short usage = 6) {
            return DictEntryTag{.field = field,
                                .type = dictText,
                                .at = computed,
                                .width = width,
                                .dictionary = dictionary,
                                .usage = usage,
                                .label = label};
        };
        DictEntryTag creation = Created(created);
        creation.label = 35;
        return Declare({
            Hidden(hidden),
            Itself(parent),
            Name(name),
            {.field = imported,
             .type = dictByte,
             .at = DICT_RECORD(wasImported),
             .presentation = presentNamedValue,
             .pickList = importedOrNot,
             .usage = 4,
             .label = 34},
            creation,
            Modified(modified),
            text(baseUnit, 184),
            {.field = isSet,
             .type = dictLong,
             .at = computed,
             .dictionary = units,
             .usage = 4,
             .label = "Don't show this",
             .isNotInUse = true},
            text(purchaseUnit, 188),
            text(salesUnit, 189),
            text(shippingUnit, 190),
            {.field = ratio,
             .type = dictAmount,
             .at = DICT_MEMBER(ratio),
             .usage = 12,
             .label = 191},
            {.field = hiddenWithSet,
             .type = dictLong,
             .at = computed,
             .presentation = presentMark,
             .dictionary = units,
             .pickList = yesOrNo,
             .usage = 6,
             .label = 1},
            {.field = parentNumber,
             .type = dictElement,
             .at = DICT_RECORD(parent).AndRow<std::int32_t>(offsetof(EdListItemHdrTag, parent)),
             .dictionary = units,
             .usage = 6,
             .label = 183},
            text(nameAndAbbreviation, 187, units),
            text(ratioInBaseUnits, 191, units, 61, 2),
        });
    }

    // AppendComputed also calls this for the wording of hiddenWithSet, so the list returned here
    // serves its text as well as the dictionary. The caller owns the list.
    std::unique_ptr<PickListTag> GetPickList(short field) override {
        constexpr short activeOrNot = 15110;
        if (field == UnitField::hiddenWithSet) {
            return PickListLoadResource(GetOVWinInstance(), activeOrNot);
        }
        // The imported field names its list by number in its entry and is not expected here. Any
        // field but hiddenWithSet is logged and gets null.
        Util::Ops::Log(Util::Ops::error,
                       FillUnitText("Unexpected request for Unit Dictionary pick list for ID %d",
                                    {std::to_string(field)}));
        return nullptr;
    }

    // Reads the values from the given record instead of a stored unit: its user fields are copied
    // into a temporary new element, which then goes the same way as a stored one. Without a record
    // the unit is found by its number.
    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override {
        if (!record) return GetString(field, flags, format, recNum, bucket);
        // An element that is new holds whatever record it is given.
        CUnit unit(newRecNum, featurePlain);
        unit.CopyUserFields(unit.WritableRecord(), record);
        AppendComputed(field, flags, unit, bucket);
    }
    void GetString(short field, long flags, DictDefFormatType, int recNum,
                   Bucket* bucket) override {
        AppendComputed(field, flags, CUnit(recNum, featurePlain), bucket);
    }

  private:
    // A field without a case here appends nothing to the bucket.
    void AppendComputed(short field, long flags, const CUnit& unit, Bucket* bucket) {
        const auto describe = [&](int recNum) {
            bucket->AppendText(DescribeUnit(recNum, CUnit::contextDictionary));
        };
        // Answers a yes-or-no field in two forms: a 16-bit number when the caller asks for raw
        // values, otherwise the wording.
        const auto tell = [&](std::int16_t is, const std::string& text) {
            flags& dictRawNumber ? bucket->AppendObject(OvEnumerations::FIELD_SHORT, &is)
                                 : bucket->AppendText(text);
        };
        // A set has no valid parent, and the cases below rely on that to tell a set from a unit.
        const CUnit& set = unit.GetParent();
        switch (field) {
            case UnitField::baseUnit:
                return describe(unit.GetBaseRecNum());
            case UnitField::purchaseUnit:
                return describe(unit.GetAreaUnit(UOM_AREA_PURCHASE));
            case UnitField::salesUnit:
                return describe(unit.GetAreaUnit(UOM_AREA_SALES));
            case UnitField::shippingUnit:
                return describe(unit.GetAreaUnit(UOM_AREA_SHIPPING));
            case UnitField::nameAndAbbreviation:
                return bucket->AppendText(
                    unit.AdornNameAndAbbreviation(CUnit::contextDictionary).c_str());
            case UnitField::ratioInBaseUnits:
                // The ratio is followed by the abbreviation of the set's base unit, not the unit's
                // own. A box with a ratio of 12, in a set whose base is abbreviated ea, reads as
                // the formatted 12, a space and ea.
                return bucket->AppendText(Money2Str(unit.GetRatio()) + " " +
                                          CUnit(set.GetBaseRecNum(), featurePlain).GetAbbv());
            case UnitField::isSet:
                return tell(set.IsNotValid(), set.IsNotValid() ? "YES" : "NO");
            case UnitField::hiddenWithSet: {
                // A unit counts as inactive through its own flag or through its set's, so an
                // active unit of an inactive set gives 1. The set's flag is read only if there is
                // a set.
                const bool isHidden = unit.GetIsHidden() || (set.IsValid() && set.GetIsHidden());
                return tell(isHidden, PickListGetText(GetPickList(field).get(), isHidden));
            }
        }
    }
};

// Whether a view leaves a field out. For these uses (2 is dictInColumns) it shows no others.
bool IsFieldHidden(short view, std::int64_t field, std::int64_t use) {
    // Each row holds a use, a view and the UnitField numbers that are shown there.
    static const struct {
        int use;
        short view;
        std::vector<int> shown;
    } offers[] = {
        {2, 0, {1, 2, 8, 9, 10, 11}},
        {2, 1, {13, 15, 16, 18}},
        {3, 0, {1, 2, 3, 6, 8, 9, 10, 11, 12, 17}},
        {3, 1, {3, 6, 12, 13, 14, 15, 17, 18}},
    };
    // A field is hidden only if a row matches both use and view and lacks its number. Use 2 in
    // view 1 hides field 14, since its row has 13, 15, 16 and 18, but shows 13. Use 4 matches no
    // row, so it hides nothing.
    return std::ranges::any_of(offers, [&](const auto& offer) {
        return offer.use == use && offer.view == view &&
               std::ranges::count(offer.shown, field) == 0;
    });
}

// -- Forms

// False after telling the person.
bool AreUnitsOn() {
    constexpr int unitTexts = 3140, unitsAreOff = 1;
    if (CUnit::IsUOMFeatureAvailable()) return true;
    OVWarnMsgO(Text(unitTexts, unitsAreOff).c_str());
    return false;
}

// Success shows in the element itself: after a finished wizard it carries the record number of the
// new set. If units are off or the wizard is cancelled it stays new, which FillUnitForm tests
// afterwards.
void UnitEditNewElement(CUnit* unit, short mode, EdListEditData* edit, FormWinTag* parent) {
    if (!AreUnitsOn()) return;
    edit->flags |= editedByList;
    // A valid parent means that a unit is being added to an existing set; without one the new
    // element is a set, and goes on to a wizard.
    if (unit->GetParent().IsValid()) {
        UOMOrvaAdd().RunOrvaAdd(unit, edit, parent);
        return;
    }
    // The wizard writes the set itself.
    const Util::TString typed = unit->GetName();
    // The element's own locks and pending write are dropped before the wizard starts, so that the
    // blank element is not saved beside the set that the wizard writes. The typed name is taken
    // first.
    unit->ReleaseAllLocks();
    unit->ClearNeedsToBeWritten();
    // The two wizards differ in type and in the method that takes the name, so both are passed in.
    // The temporary wizard lives until this call returns, long enough to read its record number.
    const auto run = [&](auto&& wizard, auto takeName) {
        (wizard.*takeName)(typed);
        // A cancelled wizard leaves the element without a record number.
        if (wizard.RunWizard()) unit->SetRecNum(wizard.GetUnitRecNum());
    };
    using namespace UOMWizards;
    // The typed name becomes that of the base unit in the simple wizard, but that of the whole set
    // in the advanced one.
    if (mode == UOM_SIMPLE) {
        run(UOMNewSimpleWizard(), &UOMNewSimpleWizard::SetBaseUnitName);
    } else {
        run(UOMNewAdvancedWizard(), &UOMNewAdvancedWizard::SetSetName);
    }
}

// Makes the element of a form stand for the set, if it is one of its units.
void TurnIntoSet(CUnit& unit) {
    // The same object is pointed at another record, so pointers to it held by the form stay good.
    // A unit with number 7 in set 5 becomes element 5; a set keeps its number.
    if (!unit.IsUnitSet()) unit.SetRecNum(unit.GetParent().GetRecNum());
    unit.FeatureSpecialSetup();
}

// Null means that there is no form to show, which is not always a failure: for a new element the
// wizard or the small form has already run by then.
FormWinTag* OpenUnitForm(const UnitCall& call) {
    constexpr int editUnit = 37, unitIsShared = 2283, setIsShared = 2288;
    if (!Verify(PrefGetPrefHandle(), "pPreferences")) return nullptr;
    EdListEditData* edit = call.EditData();
    if (!Verify(edit, "pExtraInfo") || !Verify(edit->element, "pUnit")) return nullptr;
    auto* unit = static_cast<CUnit*>(edit->element);
    // Approval comes before the split between new and existing elements, so both need it.
    if (ApproveDataEdListElement{editUnit, unit}.ApproveAll().Failed()) return nullptr;

    const short mode = CUnit::GetUOMFeatureType();
    if (unit->IsNew()) {
        UnitEditNewElement(unit, mode, edit, call.ParentForm());
        return nullptr;
    }
    // The test is made on the set, so asking for any unit of a set that is already being edited
    // stops here too. The order matters to the person: the one-time message appears only if the
    // set is free and units are on, and an answer other than 1 opens nothing.
    if (UOMEditSet::AlreadyEditing(unit->IsUnitSet() ? unit : &unit->GetParent()) ||
        !AreUnitsOn() ||
        OneTimeMessage(nullptr, mode == UOM_SIMPLE ? unitIsShared : setIsShared, nullptr,
                       nullptr) != 1) {
        return nullptr;
    }
    TurnIntoSet(*unit);
    return UOMEditSet::BuildEditForm(edit, call.ParentForm(), call.Number() != 0);
}

// Null, after a failed check, for a form without one.
UOMEditSet* FindEditor(FormWinTag* form) {
    if (!Verify(form, "hFormWin != NULL")) return nullptr;
    const auto* edit = static_cast<EdListEditData*>(FormWinGetRefCon(form));
    if (!Verify(edit, "pExtraInfo != NULL")) return nullptr;
    // This check does not return. A null state passes through the cast as null, and the callers
    // test for that.
    Verify(edit->editState, "pEditSet != NULL");
    return static_cast<UOMEditSet*>(edit->editState);
}

void FillUnitForm(FormWinTag* form, CUnit* unit) {
    UOMEditSet* editor = FindEditor(form);
    if (!editor) return;
    // After Next the form goes on with the set that a wizard makes, or closes.
    if (unit->IsNew()) {
        // The open form serves as the parent here, and its own edit data is passed on, as
        // OpenUnitForm does for an element that is new from the start.
        UnitEditNewElement(unit, CUnit::GetUOMFeatureType(),
                           static_cast<EdListEditData*>(FormWinGetRefCon(form)), form);
    }
    // Still new at this point means that nothing gave the element a record number, so there is no
    // set to show and the form closes without saving.
    if (unit->IsNew()) return DelayedFormWinClose(form, saveNothing, 0);
    // Has to come before the editor is given the element, because the editor works on sets and not
    // on single units.
    TurnIntoSet(*unit);
    unit->SetUnitSub(form, false);
    unit->ChangeHiddenFieldUI(form);
    editor->SetUnit(form, unit);
}

void SetHiddenCheckbox(const UnitCall& call) {
    if (!Verify(call.Element(), "pUnit")) return;
    // Null from the shared handling means that there is nothing more to adjust here.
    const CUnit* edited = FollowHiddenFlag(call);
    if (!edited) return;
    const CUnit& set = edited->GetParent();
    const bool isInactive = call.Number() == setInactive;
    if (isInactive || set.IsValid()) {
        // The box is disabled in one case: an inactive unit whose set is inactive too. An inactive
        // unit of an active set, an active unit of any set and an inactive set itself all get it
        // enabled; an active set leaves it as it was.
        Enable(call.Form(), !(isInactive && set.IsValid() && set.GetIsHidden()),
               UnitForm::setInactiveBox);
    }
    FormWinRefreshObj(call.Form(), UnitForm::setInactiveBox);
}

// lData1 holds the text that was not found, lData2 the place for the answer and lData3 the element
// whose set is searched. View 0 is not handled: it returns 0 and leaves the answer alone.
std::int64_t AskToAddUnit(const ListMessage& call) {
    constexpr int notInSet = 1030;
    if (call.view == 0) return 0;
    const CUnit& set =
        static_cast<CUnit*>(ListData::Pointer<CAbstractEdListElement>(call.lData3))->GetParent();
    if (!Verify(set.IsValid(), "pUnit->GetParent().IsValid()")) return 1;
    // The question names the typed text and the set, with the word Set added, so a set called
    // Length appears as Length Set.
    const std::string question = Text(Strings::questions, notInSet,
                                      ListData::Pointer<const EdListNotFound>(call.lData1)->text,
                                      set.GetName() + std::string(" Set"));
    *ListData::Pointer<std::int32_t>(call.lData2) =
        OVConfirmMsgO("Unit Not found", question.c_str()) ? EdListNotFound::add
                                                          : EdListNotFound::cancel;
    return 1;
}

// -- Reports

std::int64_t RunUnitCommand(const UnitCall& call) {
    constexpr std::pair<int, const char*> listings[] = {
        {menuSetListing, "ovw:uom_set_listing"},
        {menuUnitListing, "ovw:uom_unit_listing"},
        {menuItemsByUnit, "ovw:items_by_uom_listing"}};
    for (const auto& [id, command] : listings) {
        // A listing that fails is only logged; it does not change the value returned.
        if (call.Command()->id == id) OVCommands.Execute(command).LogFailure();
    }
    // Called for the listings too, so the shared handling sees each command and decides the return
    // value.
    return SmallList::Answer(CUnit::info, call);
}

char* GetUnitWords(const CUnit& unit) {
    const auto describe = [](int recNum) {
        return DescribeUnit(recNum, CUnit::contextElementText);
    };
    // The columns are the unit, its base unit, then the purchase, sales and shipping units. The
    // strings behind these pointers last only until this statement ends.
    return CatColumns({unit.AdornName(CUnit::contextElementText).c_str(),
                       describe(unit.GetBaseRecNum()).c_str(),
                       describe(unit.GetAreaUnit(UOM_AREA_PURCHASE)).c_str(),
                       describe(unit.GetAreaUnit(UOM_AREA_SALES)).c_str(),
                       describe(unit.GetAreaUnit(UOM_AREA_SHIPPING)).c_str()});
}

// 1 when the two exclude each other.
int CombineUnitCriteria(EdListCritTag* combined, const EdListCritTag& a, const EdListCritTag& b) {
    constexpr int anyUnit = 3;  // the codes after it stand for the units, by their numbers
    // With anyUnit on one side the other code wins: 3 and 8 give 8 in either order, and 8 with 8
    // stays 8. Codes 8 and 10 stand for units 5 and 7, and the tree decides how those two combine.
    int code = a.code;
    if (a.code == anyUnit) {
        code = b.code;
    } else if (a.code != b.code && b.code != anyUnit) {
        code = TreeList::CombineCriteria(a, CUnit(a.code - anyUnit, featurePlain), b,
                                         CUnit(b.code - anyUnit, featurePlain));
        // Nothing satisfies both criteria. The combined criterion is left unwritten.
        if (code == 0) return 1;
    }
    combined->code = code;
    return 0;
}

// -- Purge

// Nothing but a purge deletes a unit.
struct PurgedUnit final : CUnit {
    explicit PurgedUnit(int recNum) : CUnit(recNum, featureSingleUser) {}
    // The answer is unconditional, so this type must be used only on units that DeleteUnusedUnits
    // has already found to be unused.
    bool IsOKToDelete() override { return true; }
};

// Goes through the list's message rather than setting a bit here, so that the tree handling behind
// ELMSG_PURGE_MARK_USED does the marking.
void UnitMarkUsed(const CUnit& unit, EdListPurgeTag* purge) {
    unit.GetList()->Send(ELMSG_PURGE_MARK_USED, 0, &unit, purge);
}

// List numbers start at 1 and run up to and including the count.
bool IsNamedElsewhere(const CUnit& unit) {
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        std::vector<int> naming;
        // The unit's own list is skipped because sets name their units there, which must not keep
        // an unused set alive. A search that fails counts as a find, so in doubt the unit is kept.
        if (list != unit.GetList() &&
            (GetNaming(*list, unit, naming).Failed() || !naming.empty())) {
            return true;
        }
    }
    return AlternateVendors::AnyPriceFor(unit.GetRecNum());
}

// A set that goes has to let go of its units first.
void ForgetUnitsOf(CUnit& set) {
    // Held until the function returns, so it covers the changes and the write together.
    const ElementWriteLock lock(set);
    bool isEmptied = AllTaken({set.SetBaseRecNum(0)});
    for (int area = 0; area < unitAreas; ++area) {
        // After the first failure the remaining areas are not touched, and the write below is
        // skipped as well.
        isEmptied = isEmptied && AllTaken({set.DeleteAreaUnit(UomUnitAreaType{area})});
    }
    if (isEmptied && set.WriteToDisk()) return;
    // Reached when a reference could not be cleared or the set could not be written. The failure
    // goes to the database, because this function returns nothing to its caller.
    ActiveDatabase().Doom({Result::fail, CUnit::LastFailure()});
}

// The passes depend on their order: mark what is still in use, empty the unused sets, delete the
// units, then delete the sets. Each pass reads the marks afresh, so whatever the first one marks
// is spared by the later ones.
void DeleteUnusedUnits(const UnitCall& call) {
    const EdListPurgeTag& purge = call.OwnPurge();
    // Without a table of marks nothing can be told to be unused, so nothing is deleted.
    if (!purge.takesPart || !purge.used) return;
    const auto forEachUnused = [&](short view, const auto& act) {
        AnyElement<CUnit>(view, [&](const CUnit& found) {
            // Returning true ends the walk, so a failed purge stops the current pass, and each
            // later pass stops at its first element.
            if (EdListHasPurgeFailed()) return true;
            // The element is opened again as a PurgedUnit, since only that type agrees to be
            // deleted.
            PurgedUnit unit(found.GetRecNum());
            if (!GetBitN(purge.used, unit.GetRecNum())) act(unit);
            return false;
        });
    };
    // Whatever was marked, a set that can't be deleted must not lose its base unit below.
    forEachUnused(0, [&](CUnit& unit) {
        if (unit.InUse(false) || IsNamedElsewhere(unit)) UnitMarkUsed(unit, call.Purge());
    });
    // A set names its base and default units. Unless it lets go of them first, the next pass would
    // find those units still named and keep them.
    forEachUnused(CUnit::viewOfSets, ForgetUnitsOf);
    // What is still named is the base unit or a default unit of a set that stays.
    forEachUnused(CUnit::viewOfUnits, [](CUnit& unit) {
        if (!IsNamedInLists(unit)) EdListPurgeElement(unit);
    });
    // Sets go last, once the units below them are gone.
    forEachUnused(CUnit::viewOfSets, EdListPurgeElement);
    // Saved once after all the passes, including when a purge has failed part of the way.
    EdListSaveIndex(call.list, true);
}

// -- Older files

// No record of a unit has ever needed mending.
class CUnitUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    ELUpdateActionTag UpdateRecord(void*, unsigned short*, int) override {
        m_record.Clear();
        return updateUnchanged;
    }

  private:
    UnitType m_record{featurePlain};
};

struct CUnitUpdatePostLoadManager final : EdListUpdatePostLoadManager {
    using EdListUpdatePostLoadManager::EdListUpdatePostLoadManager;
};

}  // namespace

// Answers the messages that units treat in their own way and passes the rest to
// CommonListProcedure. The meaning of lData1 to lData3 changes with the message, so they are read
// through the accessors of the call.
std::int64_t UnitProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const UnitCall call{list, view, message, lData1, lData2, lData3};
    if (message == ELMSG_ASK_TO_ADD) return AskToAddUnit(call);
    // An inactive unit is one that was removed from its set.
    if (message == ELMSG_PARTS_KEEP_STATUS) return 1;
    if (message == ELMSG_COPY_OWN_NAME) {
        ListData::Pointer<CAbstractEdListElement>(lData1)->GetName(ListData::Pointer<char>(lData2));
        return 1;
    }
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(OpenUnitForm(call));
        case ELMSG_INIT_EDIT_FORM:
            // A form without an editor is left as it is, and the answer is still 0.
            if (UOMEditSet* editor = FindEditor(call.Form())) {
                if (call.Edited()->InactiveEditCheckboxNotAllowed(view)) {
                    FormWinDisableObj(call.Form(), UnitForm::setInactiveBox);
                }
                editor->m_hFormWin = call.Form();
            }
            return 0;
        case ELMSG_SET_FORM_TITLE:
            FillUnitForm(call.Form(), call.Edited());
            return 0;
        case ELMSG_HIDDEN_FLAG_CHANGED:
            SetHiddenCheckbox(call);
            return 0;
        case ELMSG_REPOSITION_FORM:
        case ELMSG_FIND_TYPED_NAME:
            return 1;

        case ELMSG_VALIDATE_SUB_LEVEL:
            // The tree is two levels deep, with sets at 0 and units at 1, so 2 is refused.
            return call.Number() <= 1;
        case ELMSG_GET_RECORD_KEY:
            // The data comes in more than one type: a UnitRow keeps its level in the header, the
            // other in a member of its own. The choice is made at compile time because neither
            // expression would suit both types.
            return call.AnswerView([]<class Data>(const Data& data) {
                if constexpr (std::same_as<Data, UnitRow>) {
                    return data.header.GetSublevel();
                } else {
                    return data.subLevel;
                }
            });
        case ELMSG_GET_RECORD_SUB_LEVEL:
            return call.Record()->subLevel;
        case ELMSG_GET_ELEMENT_RECNUM:
            return call.Record()->parent.GetRecNum();

        case ELMSG_LIST_COMMAND:
            return RunUnitCommand(call);
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(GetUnitWords(*call.Element()));
        case ELMSG_COPY_ELEMENT_NAME: {
            const CUnit& unit = *call.Element();
            // A set goes by its name, a unit by its abbreviation.
            return call.AnswerText(unit.IsUnitSet() ? unit.GetName() : unit.GetAbbv());
        }
        case ELMSG_AND_CRITERIA:
            return CombineUnitCriteria(call.CombinedCriterion(), *call.Criterion(),
                                       *call.SecondCriterion());
        case ELMSG_ADD_REPORT_FILTERS:
            // Filtering by set is offered in these two views only; other views get no filter from
            // here.
            if (view == 0 || view == CUnit::viewOfSets) {
                call.Filters()->Add(
                    std::make_unique<CLongMemorizableFilter>(1, UnitField::parentNumber, 0));
            }
            return 0;
        case ELMSG_QUERY_FIELD_HIDDEN:
            // lData1 is the field number and lData2 the use.
            return IsFieldHidden(view, lData1, lData2);
        case ELMSG_NEW_SEARCH_HANDLER:
            return ListData(new AcctListSearchSubformHandler(OvEnumerations::EL_UNIT));
        // The answer goes through the byte and not the return value. It is 1 only for the advanced
        // feature; the simple one gives 0.
        case ELMSG_QUERY_LIST_ENABLED:
            *call.Byte() = CUnit::GetUOMFeatureType() == UOM_ADVANCED;
            return 0;
        case ELMSG_REGISTER_COMPONENT:
            // Gives 1 only when the component was missing and could not be registered. One that is
            // already there counts as success, so the message may come more than once.
            return !ComponentIsRegistered(CUnit::info.dictionary, 1) &&
                   !ElDictRegisterComponent(new ElUnitComponent(list));

        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_PURGE_MARK_USED:
            return TreeList::Answer(CUnit::tree, call);
        case ELMSG_PURGE_DELETE_UNUSED:
            DeleteUnusedUnits(call);
            return 0;
        case ELMSG_UPDATE_DATA:
            return CUnitUpdateManager(list, call.Update(), 0, call.File(), call.Transaction())
                .UpdateData();
        case ELMSG_POST_LOAD_UPDATE:
            return CUnitUpdatePostLoadManager(list, call.Update(), 0,
                                              LastVersion::withStoredComponents, false)
                .UpdateData();
        // Answered here so that they do not reach the common procedure.
        case ELMSG_ADJUST_FORM_FOR_EDIT:
        case ELMSG_CLEAN_ATTRIBUTES:
            return 0;
        default:
            return CommonListProcedure<CUnit, ElUnitComponent>(call);
    }
}
