// Lists whose elements can lie below each other. TreeElement adds parent, sub-level and their rules
// to an element class, whatever else that class builds on:
//
//     class CCustType : public TreeElement<SmallListElement<CCustType, ...>> {
//       public:
//         using TreeElement::TreeElement;
//         LIST_PARENT(IsSubCust, IsSubNameTypeBinder);
//
// The record has `subLevel` and an element of its own class, `parent`; and `isSub` where the form
// has a box for it.
#pragma once

#include "frame/small_list.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/places.h"

struct TreeInfo {
    // In the edit form: the box that makes the element a part of another, and that other.
    short subField;
    short parentField;
    // The warning that one more level is too many.
    short tooDeepWarning;
    // What the list answers for a place that is too deep, or below the element itself.
    ResultCode tooDeep = ListResult::tooDeep;
    ResultCode parentIsBelow = ListResult::parentIsBelow;
    // The problem of a record whose parent doesn't exist.
    int noSuchParent = 0;
    short parentIsBelowText = 87;
    // The warning that an element can't move so deep.
    int moveTooDeepWarning = 153;
    // Whether an element that gets the name of a sibling may become one with it.
    bool merges = false;
};

// The objects of an edit form that follow an element's place.
struct TreeFormObjects {
    short hiddenField, subField, parentField;
};

namespace TreeList {
// An active element can't be part of an inactive one.
ResultCode CheckParentIsActive(const CAbstractEdListElement& element);
ResultCode Validate(CAbstractEdListElement& element, const TreeInfo& tree, FormWinTag* form,
                    void* shownData);
// Name, list limit and place. Siblings may not share a name: `duplicate` is bound to the other one.
ResultCode CheckPlace(CAbstractEdListElement& element, const TreeInfo& tree,
                      CAbstractEdListElement& duplicate);
// Combines two criteria that each let an element pass with its parts: the number of the narrower
// one, or 0 when they have nothing in common.
int CombineCriteria(const EdListCritTag& a, const CAbstractEdListElement& first,
                    const EdListCritTag& b, const CAbstractEdListElement& second);
bool GetErrorString(const TreeInfo& tree, short parentField, ResultCode code, char* text,
                    Util::TString& helpAnchor, short& focusObject);

// Answers the messages about an element's place, and 0 to others.
std::int64_t Answer(const TreeInfo& tree, const ListMessage& call);
// Whether TreeList answers the message instead of what all lists do.
bool Answers(EdProcMsgType message);
}  // namespace TreeList

template <class Record>
concept HasIsSub = requires(Record record) {
    record.isSub;
};

template <class Base>
class TreeElement : public Base {
  public:
    using Base::Base;
    using Derived = typename Base::DerivedElement;
    using Record = typename Base::Record;
    using Row = typename Base::Row;

    short GetSubLevel() const override { return this->Read(PLACE_IN_HEADER(subLevel, subLevel)); }
    ResultCode SetSubLevel(short level) override {
        return this->Write(PLACE_IN_HEADER(subLevel, subLevel), level);
    }
    short GetMaxSubLevel() const override { return 4; }
    bool CanElementHaveSubs(long& reason) const override {
        reason = 0;
        return true;
    }
    CanMoveElementType CanMoveElement() const override { return moveAnywhere; }
    bool CanAddThisItem(const CAbstractEdListElement& parent) override {
        if (!this->IsSubLevelTooDeep(parent.GetSubLevel() + 1)) return true;
        OVWarnMsgO(Derived::tree.tooDeepWarning);
        return false;
    }
    bool ListNeedsToBeVerified() const override { return true; }
    const CAbstractEdListElement* UseAbstractParent() const override {
        const Derived& parent = FindParent();
        // In a damaged file the way up may have no end.
        const bool isSound =
            EdListCountParents(this->GetList(), parent.GetRecNum(), GetMaxSubLevel()) >= 0;
        return isSound ? &parent : nullptr;
    }

    ResultCode SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender = {}) override {
        if (!this->MayChange()) return ListResult::noWriteLock;
        Derived& self = static_cast<Derived&>(*this);
        const int recNum = parent.GetRecNum();
        if (recNum != 0 && parent.GetList() != this->GetList()) return ListResult::noParent;
        const ResultCode result =
            this->Write(FindPlaceOfParent(), recNum, sender, self.ValidateParent(parent));
        if constexpr (HasIsSub<Record>) {
            if (!Result::Failed(result)) self.SetIsSub(recNum > 0);
        }
        return result;
    }

    void FinishSeparateEdit(FormWinTag* form, bool flag, void* editState) override {
        Base::FinishSeparateEdit(form, flag, editState);
        if (this->GetIsSub()) {
            SetSubLevelIfNew(FindParent().GetSubLevel() + 1);
        } else {
            if (FindParent().IsValid()) SetParent(Derived(0, featurePlain), CBFunctor0());
            SetSubLevelIfNew(0);
        }
    }
    ResultCode Validate(FormWinTag* form, void* data) override {
        return TreeList::Validate(*this, Derived::tree, form,
                                  Derived::info.showsDataToApprovers ? data : nullptr);
    }
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override {
        return Base::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
               TreeList::GetErrorString(Derived::tree, GetFormObjects().parentField, code, text,
                                        helpAnchor, focusObject);
    }
    bool VerifyData(unsigned char* record, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override {
        const Derived& parent = FindParent();
        const bool sound =
            parent.IsNotValid() || this->GetDeleted() || (UseAbstractParent() && !parent.IsGone());
        if (!sound) {
            ProblemCheckpoint problem;
            problem.LogProblem(Derived::tree.noSuchParent, this->GetRecNum(), parent.GetRecNum());
            problem.Record(*this);
            problem.Record(parent);
            problem.ProblemNotFixable();
        }
        return Base::VerifyData(record, fix, size, clients) && sound;
    }

    // A list with several edit forms answers for the one that edits this element.
    virtual TreeFormObjects GetFormObjects() const {
        return {Derived::info.hiddenField, Derived::tree.subField, Derived::tree.parentField};
    }
    // How the edit form follows what is chosen in it.
    void ChangeHiddenFieldUI(FormWinTag* form) {
        const short object = GetFormObjects().hiddenField;
        if (this->InactiveEditCheckboxNotAllowed(this->GetView())) {
            FormWinDisableObj(form, object);
        } else {
            FormWinEnableObj(form, object);
        }
        FormWinRefreshObj(form, object);
    }
    void SetSubFields(FormWinTag* form, bool followsParent) {
        if (this->GetIsSub()) {
            FormWinEnableObj(form, GetFormObjects().parentField);
            if (followsParent && FindParent().IsValid() && FindParent().GetIsHidden() &&
                !this->GetIsHidden()) {
                this->SetIsHidden(true, CBFunctor0());
            }
        } else {
            FormWinDisableObj(form, GetFormObjects().parentField);
        }
        ChangeHiddenFieldUI(form);
    }
    void SetHiddenField(FormWinTag* form) {
        if (FindParent().IsValid()) {
            this->SetIsHidden(
                FindParent().GetIsHidden() || (this->IsNotNew() && this->GetIsHidden()),
                CBFunctor0());
        }
        ChangeHiddenFieldUI(form);
    }
    ResultCode FieldDataChanged(FormWinTag* form, short field) override {
        if (field == GetFormObjects().subField) SetSubFields(form, true);
        if (field == GetFormObjects().parentField) SetHiddenField(form);
        return Result::ok;
    }
    void OnValidateFieldFailed(short field, FormObjTag* object, ResultCode result,
                               FormWinTag* form) override {
        Base::OnValidateFieldFailed(field, object, result, form);
        FormWinRefreshObj(form, field);
    }

  protected:
    void DumpPlace(ElementDump& dump) const {
        dump.Reference("ParentRef", FindParent()).Tag("SubLevel", GetSubLevel());
    }
    const Derived& FindParent() const { return this->Read(placeOfParent); }

    static PlaceOf<std::int32_t> FindPlaceOfParent() {
        return FieldPlaces::Make<decltype(Record::parent)>(
            offsetof(Record, parent),
            FieldPlaces::InRowAt<std::int32_t>(offsetof(EdListItemHdrTag, parent)));
    }
    static constexpr ReferenceTo<Derived> placeOfParent{FindPlaceOfParent};
    // The box alone says nothing yet about the element's place, so it isn't an edit.
    static PlaceOf<unsigned char> FindPlaceOfIsSub() {
        if constexpr (HasIsSub<Record>) return PLACE_IN(Record, isSub).With(FieldPlace::unmarked);
        return {{FieldPlace::outside, 0, false}, {}};
    }

    // A list with a rule for the box hides this.
    static ResultCode CheckIsSub(unsigned char) { return Result::ok; }

  private:
    void SetSubLevelIfNew(short level) {
        if (GetSubLevel() != level) SetSubLevel(level);
    }
};

// The accessors of an element's place, where the list has its own name for the box that says that
// it is part of another.
#define LIST_PARENT(IsSubName, IsSubBinder)                                   \
    virtual ResultCode ValidateParent(const CAbstractEdListElement& parent) { \
        return MustBeWritten(parent);                                         \
    }                                                                         \
    LIST_PARENT_WITHOUT_RULE(IsSubName, IsSubBinder)
// The list defines ValidateParent.
#define LIST_PARENT_WITH_OWN_RULE(IsSubName, IsSubBinder)                    \
    virtual ResultCode ValidateParent(const CAbstractEdListElement& parent); \
    LIST_PARENT_WITHOUT_RULE(IsSubName, IsSubBinder)
#define LIST_PARENT_WITHOUT_RULE(IsSubName, IsSubBinder)                                \
    static constexpr LatePlaceOf<unsigned char> placeOf##IsSubName{FindPlaceOfIsSub};   \
    using IsSubName##Given = unsigned char;                                             \
    FIELD_GETTER(IsSubName);                                                            \
    FIELD_SETTER(IsSubName);                                                            \
    virtual ResultCode Validate##IsSubName(unsigned char on) { return CheckIsSub(on); } \
    FIELD_LISTENERS(IsSubName);                                                         \
    FIELD_BINDER(IsSubName, IsSubBinder, Validate##IsSubName);                          \
    bool GetIsSub() const override { return Get##IsSubName(); }                         \
    ResultCode SetIsSub(unsigned char isSub, CBFunctor0 sender = {}) {                  \
        return Set##IsSubName(isSub, sender);                                           \
    }                                                                                   \
    FIELD_GETTER(Parent);                                                               \
    FIELD_LISTENERS(Parent);                                                            \
    FIELD_BINDER(Parent, ParentBinder, ValidateParent)

// What a list with levels answers beyond what `usual` does: SmallListProcedure, or for a list that
// isn't small CommonListProcedure. The window's view, as a tree or in one row, is kept in a
// preference.
template <class Element, int (PrefsTag::*getView)() const, void (PrefsTag::*setView)(int),
          std::int64_t (*usual)(const ListCall<Element>&) = SmallListProcedure<Element>>
std::int64_t TreeListProcedure(const ListCall<Element>& call) {
    if (TreeList::Answers(call.message)) return TreeList::Answer(Element::tree, call);
    PrefsTag* preferences = PrefGetPrefHandleRef();
    switch (call.message) {
        case ELMSG_SET_FORM_TITLE:
            usual(call);
            call.Edited()->SetSubFields(call.Form(), false);
            return 0;
        case ELMSG_SAVE_VIEW_PREF:
            if (preferences) (preferences->*setView)(static_cast<int>(call.Number()));
            return 0;
        case ELMSG_LOAD_VIEW_PREF:
            if (call.Byte() && preferences) {
                *call.Byte() = static_cast<unsigned char>((preferences->*getView)());
            }
            return 0;
        case ELMSG_HIDDEN_FLAG_CHANGED:
            // Also the parent of the form's element may be the one.
            FollowHiddenFlag(call);
            if (Element* edited = call.Edited()) edited->ChangeHiddenFieldUI(call.Form());
            return 0;
        case ELMSG_GET_RECORD_SUB_LEVEL:
            return call.Record()->subLevel;
        case ELMSG_GET_ELEMENT_RECNUM:
            return call.Record()->parent.GetRecNum();
        case ELMSG_FILL_HELP_INFO:
            usual(call);
            call.list->Send(ELMSG_REGISTER_COMPONENT);
            call.list->m_help.flags |= EdListHelpInfo::hasLevels;
            call.list->m_help.flags &= ~EdListHelpInfo::showsTree;
            if (preferences && ((preferences->*getView)() & 1)) {
                call.list->m_help.flags |= EdListHelpInfo::showsTree;
            }
            return 0;
        default:
            return usual(call);
    }
}
