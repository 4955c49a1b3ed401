// The base of every list element: an account, an item, a shipping method. An element object is a
// view of one record. It is bound to a record number, reads the record when somebody asks for
// more than the list cache holds, and writes it only through the save cycle:
//
//     SetDataBeforeValidate, PreLockValidate, locks, Validate, OnValidate, the record,
//     WriteAdditionalElementData, WriteExtraData, ElementWritten, FinishSeparateEdit, locks
//     released
//
// Whoever writes or deletes, and whatever was asked before: the transaction that does it makes sure
// that what the record names exists, that its place is sound, and that nothing uses what is
// deleted.
//
// The virtual operations stand in the order that the application's libraries were compiled
// against. A list overrides what it does differently; what stands here does for all others.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/basekit/tstring.h"
#include "platform/filewarden/locks.h"
#include "platform/formsmith/fobinder.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/ref_counted_data.h"
#include "platform/rollbook/types.h"
#include "platform/toolbench/advisor_site.h"

class CAttributeContainer;
class EDLConfirm;
class EdListAddNewMiscData;
class FOListColIdType;
class FormObjTag;
class FormWinTag;
class IDBManager;
class KeyEvenInfoTag;
class MasterType;
class SaveTurn;
class SetMenuStateTag;
class TargType;
class VerifyIfcType;
template <class T>
class UList;
enum class Refusal : int;
enum _BOConfirmType : int;
enum _BOEDLConfirmMergeType : int;

class CAbstractEdListElement {
  public:
    CAbstractEdListElement(EdListTag* list, int recNum, EDLConfirm* confirm, FeatureType feature);
    CAbstractEdListElement(EdListTag* list, int recNum, FeatureType feature);
    CAbstractEdListElement(EdListTag* list, FeatureType feature);
    CAbstractEdListElement(const CAbstractEdListElement& other);
    // Binds this element to the other's record. Classes go on with CopyFieldsFrom.
    CAbstractEdListElement& operator=(const CAbstractEdListElement& other);

    virtual ~CAbstractEdListElement();
    virtual void ReleaseAllLocks();
    virtual void ReleaseWriteLock();
    virtual bool ChangeAffectsChildren();
    virtual bool AcquireWriteLock4Children(LockReturnInfoType* info);
    virtual void ReleaseWriteLock4Children();
    virtual bool AcquireInternalLock(LockReturnInfoType* info);
    // Whether its save needs the internal lock too, because people edit internal fields.
    virtual bool NeedInternalLock();
    virtual bool NeedInternalLocks4ElementWritten(void* editState);
    virtual bool AcquireInternalLocks4ElementWritten(LockReturnInfoType* info);
    virtual void ReleaseInternalLocks4ElementWritten();
    virtual bool AcquireAndExtractLocks(CAbstractEdListElement& receiver, LockReturnInfoType* info);
    virtual bool AcquireAndExtractAdditionalLocks(CAbstractEdListElement& receiver,
                                                  LockReturnInfoType* info);
    virtual void DoDataSpecificPostMergeProcessing();
    virtual void CopyFromNMoveLocks(CAbstractEdListElement& other);
    virtual void CopyFromNLeaveLocks(const CAbstractEdListElement& other);
    virtual ResultCode DuplicateItself(const CAbstractEdListElement& source);
    virtual ResultCode DuplicateFinish(const CAbstractEdListElement& source);
    virtual bool IsOkDuplicate();
    virtual bool PopupSpecialDup(short view);
    virtual void InitializeEditForm(FormWinTag* form, short view);
    virtual bool InactiveEditCheckboxNotAllowed(short view);
    virtual void CopyFieldsFrom(const CAbstractEdListElement& other);
    virtual bool ReadFromDiskIfNecessary() const;
    virtual void ReadExtraFromDisk();
    virtual bool AcquireAdditionalWriteLocks(LockReturnInfoType* info);
    virtual void ReleaseAdditionalWriteLocks();
    // Takes the additional locks that the other element of this record holds.
    virtual bool ApplyAdditionalWriteLocks(CAbstractEdListElement& other);
    virtual OvEnumerations::EdListTypeType GetEdListType() const;
    virtual CAbstractEdListElement* AllocOne(FeatureType feature) const;
    virtual void FreeOne(CAbstractEdListElement* element) const;
    // Loads the record from the query that the list keeps while it is verified, see verify.h.
    virtual Util::Status GetElementFromDQE();
    virtual bool WriteAdditionalElementData(bool isNew, void* editState);
    virtual ResultCode InternalSetListIdent(const char* ident);
    virtual bool GUIDAlreadyUsed(const char* ident);
    virtual void SetRecNum(int recNum);
    virtual char* GetQualifiedNameForAuditTrail(char* buffer) const;
    // Binds the element to the record of that name; to none, and answers false, without one.
    virtual bool StringToItem(const char* text, SearchModeType mode, short view);
    virtual bool StringToItemNoANum(const char* text, short unused, SearchModeType mode);
    virtual short GetView() const;
    virtual bool CompareView(short view) const;
    virtual short GetAbstractType() const;
    virtual std::int64_t GetTransactionCount() const;
    virtual std::int64_t GetTimeStamp() const;
    virtual std::int64_t GetModTimeStamp() const;
    virtual std::int64_t GetInternalDbModTimeStamp() const;
    virtual bool UpdateListElementWithInternalDbModTime(int recNum, short view = 0);
    virtual unsigned char GetDeleted() const;
    virtual short GetSubLevel() const;
    virtual const CAbstractEdListElement* UseAbstractParent() const;
    virtual const char* GetName(char* buffer = nullptr, NameModType mode = nameAsIs) const;
    // Without attributes or a record: an empty container that nothing saves.
    virtual CAttributeContainer& GetAttributeContainer() const;
    virtual bool ContainAttributes() const;
    virtual void GetDescName(EdlistShowNameTag show, char* buffer) const;
    virtual bool GetIsSub() const;
    virtual short GetMaxSubLevel() const;
    virtual bool CanElementHaveSubs(long& reason) const;
    virtual bool CanElementCreateNewSubs(long& reason) const;
    virtual CanMoveElementType CanMoveElement() const;
    virtual bool CanHide() const;
    virtual bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                              EdListAddNewMiscData* extra);
    virtual void SetTypeFromView(short view);
    virtual ResultCode PreLockValidate(FormWinTag* form, void* editState);
    virtual bool OnPreLockValidate(FormWinTag* form, void* editState);
    virtual ResultCode Validate(FormWinTag* form, void* editState);
    virtual void TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result);
    virtual ResultCode OnValidate(FormWinTag* form, void* editState, bool askUser);
    virtual ResultCode SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender);
    virtual ResultCode SetAbstractType(short type);
    virtual ResultCode SetDeleted(unsigned char deleted);
    virtual ResultCode SetSubLevel(short level);
    virtual ResultCode SetSearchKey(const char* text);
    virtual char* GetListName() const;
    virtual ResultCode SetName(const char* name, CBFunctor0 sender);
    virtual ResultCode ValidateName(const char* name);
    virtual void AdviseName(CBFunctor0 listener);
    virtual void UnadviseName(CBFunctor0 listener);
    virtual ResultCode ValidateIsHidden(unsigned char hidden);
    virtual ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender);
    virtual unsigned char GetIsHidden() const;
    virtual void AdviseIsHidden(CBFunctor0 listener);
    virtual void UnadviseIsHidden(CBFunctor0 listener);
    virtual ResultCode ValidateToBeDeleted(unsigned char toBeDeleted);
    virtual unsigned char GetMarkedForDeletion() const;
    virtual ResultCode SetMarkedForDeletion(unsigned char toBeDeleted);
    // Asked before an element that was marked for deletion is deleted; a failure keeps it.
    virtual ResultCode IsDeferredDeleteOK() const;
    // What asks the element's questions. Never null.
    virtual EDLConfirm* GetEdListConfirm() const;
    virtual void SetEdListConfirm(EDLConfirm* confirm);
    virtual void AdviseNotificationLists();
    virtual void UnadviseNotificationLists();
    // Writes the element's row of the list cache anew.
    virtual void FillListRecord() const;
    virtual bool CanAddItem() const;
    virtual bool InUse(unsigned char showMessages);
    virtual bool Delete();
    // Moves everything that refers to this element to the target: all of it, or nothing and the
    // answer is false. The engine then deletes this one. A list that keeps more references than the
    // fields of its layout calls MergeInto between its own steps, inside one transaction.
    virtual bool Merge(CAbstractEdListElement& target);
    virtual CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const;
    virtual _BOConfirmType ConfirmMerge(const CAbstractEdListElement& target,
                                        _BOEDLConfirmMergeType kind);
    virtual short BeforeKey(short object, KeyEvenInfoTag* key, FormWinTag* form);
    virtual short ExitField(FormWinTag* form, short object, int key);
    virtual void ElementWritten(bool isNew, void* editState);
    virtual ResultCode FormButtonClick(FormWinTag* form, short object, short tab);
    virtual ResultCode FieldDataChanged(FormWinTag* form, short object);
    virtual ResultCode FormValidateField(FormWinTag* form, short object, void* value,
                                         unsigned char flag);
    virtual bool OnGetHintText(char* buffer, short object);
    virtual void FormDestroy(FormWinTag* form);
    virtual void FormClose(FormWinTag* form);
    virtual void OnValidateFieldFailed(short object, FormObjTag* field, ResultCode result,
                                       FormWinTag* form);
    virtual bool OnFieldHasCustomStaticText(short object);
    virtual bool OnGetFieldCustomStaticText(short object, Util::TString& text);
    // True when it wrote a text for the code; what it doesn't know leaves the outputs as they are.
    // `text` has room for `resultTextSize` bytes.
    virtual bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                         short& focusObject);
    virtual bool ElementHasTargets() const;
    virtual bool ElementHasMemorizedTransactions() const;
    virtual bool IsEditDataDirty(void* editState);
    virtual void* InitEditState(std::int64_t extra);
    virtual void DestroyEditState(void* editState);
    virtual bool ShouldUseEditStateForCOM() const;
    virtual void ReinitEditState(void* editState, std::int64_t extra);
    virtual void PrepareForNext(FormWinTag* form, int savedRecNum, short view);
    virtual short GetElementType() const;
    virtual void SetElementType(short type);
    virtual void SetPopMenuState(SetMenuStateTag* state, short view);
    virtual void FormSetMenuState(SetMenuStateTag* state);
    virtual bool FormDoMenuCommand(FormWinTag* form, int command);
    // Enters the element in an open form that has a field for it.
    virtual bool Use();
    virtual bool WasEditChangeMajor(void* editState);
    virtual bool CanAddThisItem(const CAbstractEdListElement& parent);
    virtual short DoubleClick(void* window, FOListColIdType* column);
    virtual void EdlistCustomizeEditUI(EdListTag* list, FOListColIdType* column, short view);
    virtual void UserAction(short action, FormWinTag* form);
    virtual bool UsedInMaster(MasterType* master);
    virtual bool UsedInTarg(TargType* line) const;
    virtual bool UpdateItemInMaster(MasterType* master, CAbstractEdListElement& replacement);
    virtual bool UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement);
    virtual void ElementPostProcess(void* editState);
    virtual const CAbstractEdListElement* GetOldEditData() const;
    virtual CAbstractEdListElement* GetWritableOldEditData();
    virtual bool ReverseMigrateElement(IDBManager* target, IDBManager* source);
    virtual void PostInit(const CAbstractEdListElement* other);
    virtual ResultCode InitializeListData();
    virtual void MakeChildrenSpecificChanges(CAbstractEdListElement& child,
                                             const CAbstractEdListElement* before);
    virtual void SetRefDataPtr(ELRefCountedData* data);
    virtual short GetPopupStringsFormat() const;
    virtual ResultCode VerifyStart(unsigned char fix);
    virtual bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                            UList<VerifyIfcType>* clients);
    virtual void VerifyStop();
    virtual void VerifyDump();
    virtual void DumpData(const char* file);
    virtual bool ListNeedsToBeVerified() const;
    virtual ResultCode SetDataBeforeValidate();
    // Prepares the record that a repair puts in the place of a lost one.
    virtual void InitRebuildRecord();
    virtual bool IsOkToReArrange() const;
    virtual void ParentRootChanged4Children();
    virtual void SetHasAttachments(bool has);
    virtual bool GetHasAttachments() const;
    virtual void LockAndChangeAttachmentStatus(bool has);
    virtual void UpdateDocManIfNeeded() const;
    virtual void UpdateDocManForPositionChange() const;
    virtual bool AcquireWriteLockForUnitCostChange(LockReturnInfoType* info);
    virtual void Init();
    virtual void Cleanup();
    virtual void FeatureSpecialSetup();
    virtual void ReinitRefDataOnly(ELReinitType type);
    virtual void Reinit(ELReinitType type);
    virtual ELRefCountedData* GetRefDataPtr() const;
    virtual ELRefCountedData* CreateNewRefData(ELRefCountedData** owner, unsigned long unused);
    virtual void CopyUserFields(void* to, const void* from);
    virtual void CopyInternalFields(void* to, const void* from);
    virtual void CopyInternalFieldsFromList(void* to);
    virtual void ValidateRecNum();
    virtual bool SpecialSetup();
    virtual bool IsRefDataOutOfDate(int kind) const;
    virtual bool IsAttributesDirty() const;
    virtual ResultCode SetTimeStamp(std::int64_t stamp);
    virtual ResultCode SetTransactionCount(std::int64_t count);
    virtual ResultCode SetModTimeStamp(std::int64_t stamp);
    virtual void InitAfterRead();
    virtual void FinishSeparateEdit(FormWinTag* form, bool flag, void* editState);
    virtual void WriteExtraData();
    virtual bool IsOKToDelete();
    virtual void FixUpDataForReverseMigrateElement();
    virtual void UserActionHideInactive();
    virtual void DeleteFromDocMan(bool flag) const;
    // With `force` also for an element that doesn't know of any documents.
    virtual void UpdateDocManForMerge(CAbstractEdListElement& target, bool force = false) const;
    // Whether the application provides the record, so that a purge leaves it although it is unused.
    virtual bool IsSpecialRecord() const;

    EdListTag* GetList() const { return m_list; }
    int GetRecNum() const { return m_recNum; }
    FeatureType GetFeatureType() const { return m_feature; }
    // For an element that was just made within the record of an owner of that feature type.
    void EmbedIn(FeatureType owner) { m_feature = FeatureOfOwned(owner); }
    // The same when its owner hands it out: the owner may share the record with one of another
    // type.
    void MaybeChangeFeatureType(const CAbstractEdListElement& owner) { EmbedIn(owner.m_feature); }
    // Not in the file yet.
    bool IsNew() const { return m_recNum == 0 || m_recNum == newRecNum; }
    bool IsNotNew() const { return !IsNew(); }
    // Stands for a record, be it one that is only about to be written.
    bool IsValid() const { return m_recNum > 0; }
    bool IsNotValid() const { return !IsValid(); }
    // The same record of the same list.
    bool operator==(const CAbstractEdListElement& other) const {
        return m_list == other.m_list && m_recNum == other.m_recNum;
    }

    // Loads the record into the element's holder, unless the state that it holds is the newest.
    // False when there is no such record or it can't be read.
    bool ReadFromDisk() const;
    // The loaded record, null without one. Before a change, WritableRecord gives the element a
    // holder of its own.
    void* GetDiskDataPtr() const;
    void* WritableRecord();
    bool HasDiskData() const { return GetRefDataPtr() != nullptr; }

    // Writes the record without the save cycle, under the element's write lock, which it takes and
    // gives back when the caller doesn't hold it. A new element gets its record number; the
    // sub-level follows from the parent, and the element's parts follow the element.
    // With only the internal fields, which the user doesn't edit, no lock is needed inside a
    // database transaction.
    [[nodiscard]] virtual bool WriteToDisk(int writeFlags = writeUserFields);
    // The whole save cycle. `form` and `editState` are null when there is no edit form.
    [[nodiscard]] ResultCode Save(FormWinTag* form = nullptr, int unused = 0,
                                  void* editState = nullptr);
    // Deletes the record without a question, but not one in use: `inUseChecked` says that the
    // caller has made sure of it inside a transaction that is still open, `locked` that it holds
    // the element's write lock.
    [[nodiscard]] bool DeleteElement(bool inUseChecked = false, bool locked = false,
                                     DeleteState state = deleteNow);

    // For programs that serve others: gives the element the place and the name of the survivor, so
    // that its validation merges the two without a question. Does nothing outside server mode.
    ResultCode MergeAndSave(const CAbstractEdListElement& survivor);
    // Whether its record was merged into another one, or deleted, while this element was edited.
    bool IsGone() const;
    // Whether it stands for an element that isn't in the company file: a new one that was given
    // something, or one that a rollback has taken away. Nothing can name it then.
    bool IsUnsaved() const;
    // Whether a reference is sound: it stands for no record, or for one that its list has.
    bool VerifyRecNum() const;
    // Whether its last save added it to the list.
    bool WasSavedAsNew() const { return m_wasSavedAsNew; }
    // Why the last save, write, deletion or merge failed, in words for the person who waits for it.
    static std::string& LastFailure();
    // The same as a status; `otherwise` where nobody has said why.
    static Util::Status GetLastFailure(Refusal otherwise);
    // Whether the status is a success; a failure becomes the last one.
    static bool Succeeded(const Util::Status& status);
    // What rules compare a changed element with: the old-edit copy, and without one the record as
    // the file has it, or had it before the save that is under way. Null when there is neither.
    const CAbstractEdListElement* GetStoredData() const;

    // Whether no other company file was opened since the element was last used.
    bool IsOfOpenFile() const;
    // Forgets what the element holds of a company file that has been closed since, locks included.
    // False when it was changed there: then it stays as it is, and can't be saved, until its
    // changes are dropped.
    bool LeaveClosedFile() const;

    void SetDirty(int fieldsState, int dataState);
    bool IsDirty() const { return m_dirty; }
    // Whether Save is writing it, and will tell everybody when all is written.
    bool IsBeingSaved() const { return m_isBeingSaved; }
    void ClearNeedsToBeWritten();
    // Brings the record up to date below what was changed here, as a save does first. From then on
    // a field that gets the value it had before that is an edit, too. What others have edited under
    // the write lock is told by the save.
    void CatchUpWithFile();
    // Makes the old-edit copy what the element is now: what a form has filled in is no edit.
    void StartEditHere();
    // Forgets what was changed and not written. It is the way on for an element that is refused
    // because somebody else has changed the same lines or the same internal field, and for who
    // reads an element anew before it changes that.
    virtual void DropChanges();
    // Brings the internal fields up to date, which change in the file while somebody edits the
    // others. False when no record is loaded.
    bool InternalDataRefresh() const;
    // Leaves the element without data, standing for another record.
    void ClearForNext(int recNum);

    // Who asks for no reasons and has changed nothing isn't told of a newer record: read it again.
    bool AcquireWriteLock(LockReturnInfoType* info = nullptr);
    bool AcquireUseLock(LockReturnInfoType* info = nullptr);
    void ReleaseUseLock();
    void ReleaseInternalLock();
    bool IsWriteLocked() const { return m_writeLocks > 0 && IsOfOpenFile(); }
    bool IsInternalLocked() const { return m_internalLocks > 0 && IsOfOpenFile(); }
    bool IsUseLocked() const { return m_useLocks > 0 && IsOfOpenFile(); }
    // An element that is copied into, bound to another record or destroyed must not hold a lock.
    // One that does is reported and gives its locks back.
    void ExpectUnlocked(const char* condition);
    bool CheckForWriteLock() const { return IsWriteLocked() || IsNew(); }

    bool IsSeparateEditMode() const { return m_feature & featureSeparateEdit; }
    bool IsReadOnlyDiskMode() const { return m_feature & featureReadOnlyDisk; }
    bool IsInMemoryMode() const { return m_feature & featureInMemory; }
    bool IsExclusiveMode() const { return m_feature & featureSingleUser; }
    // Whether a changed field has to reach the list cache at once instead of with the record.
    bool SyncMemory() const;
    // The row, for a change that shows before it is saved. A dropped one goes from there, too.
    unsigned char* GetRowToChange();
    bool NeedOwnDataWhenCopying() const { return IsSeparateEditMode(); }
    bool CanShareData() const { return !(m_feature & (featureSeparateEdit | featureFreshCopy)); }

    CSimpleAdvisorSite* GetNameNotificationList();
    CSimpleAdvisorSite* GetIsHiddenNotificationList();
    // Binders for a form, which owns them; they must not outlive the element.
    FOBinder<char*, char*, char*>* ListNameBinder();
    FOBinder<unsigned char, unsigned char, const unsigned char&>* IsHiddenBinder();

    // The names of all parents and the element, joined by colons.
    char* GetQualifiedName(char* buffer, bool forced = false) const;
    bool IsDescendant(const CAbstractEdListElement& ancestor) const;
    bool IsChild(const CAbstractEdListElement& ancestor) const { return IsDescendant(ancestor); }
    bool HasChildren() const;
    // How many elements lie below this one, on all levels: they follow it in the view order.
    int GetChildCount() const;
    // From 1 on; negative for an element that isn't listed.
    int GetIndexPosition(EdListIndexKind kind = indexView) const {
        return m_list->GetIndexPosition(m_recNum, kind);
    }
    // How many transactions name the element; memorized ones don't count.
    int CountTransactions() const;
    // The transaction count of a record that was read, until somebody asks for it.
    static constexpr int notCounted = -1;

    // Whether the element, or the deepest of its parts, would lie too deep with it at that level.
    bool IsSubLevelTooDeep(short level) const;
    // Whether the element, with all its parts, can lie below that one; null is the top. Answers
    // noParent for one that the list doesn't have, parentIsBelow or tooDeep.
    ResultCode CheckPlace(const CAbstractEdListElement* parent) const;

    bool ValidateAndCleanAttributes(int unused, bool clean);
    static constexpr std::size_t resultTextSize = 256;
    bool GetErrorStringForListLimit(ResultCode code, int stringList, int entry, char* text) const;

  protected:
    // Whether a list keeps something that was entered beside the record, to write it with that.
    virtual bool HasEntriesBesideRecord() const { return false; }
    // Before a user's change. Somebody else may write first, under the write lock an element of
    // this program, and then the changes are told from the rest by what the record was before them.
    void KeepUnchangedRecord();
    // Before a setter's rules ask anything: they judge the newest record.
    void ReadForSetter() const;
    // The same before a change of internal fields, which no lock keeps others from writing.
    void KeepUnchangedInternalFields();
    // The record as it was before the user's changes; null while there are none.
    void* GetUnchangedRecord() const {
        return m_dirty & writeUserFields && m_unchanged ? m_unchanged->GetDataPtr() : nullptr;
    }
    // Gives the element a record of its own that equals the one in `data`.
    bool TakeCopyOf(ELRefCountedData& data);
    // The other's record, which two unchanged elements share. What was changed there and isn't
    // written is this element's change, too, to be saved or dropped by itself.
    void TakeDataOf(const CAbstractEdListElement& other);
    // Moves transactions, elements of all lists, trips and preferences to the target. `working` is
    // the entry of the text that says so meanwhile.
    bool MergeInto(CAbstractEdListElement& target, int working);
    // The start of every merge: tells everybody. False while others have the company file open.
    bool AnnounceMerge(CAbstractEdListElement& target);

  private:
    bool LoadRecord();
    // Notes whether other users have changed what getters have answered.
    void JudgeAnswers() const;
    // Whether the write lock has kept off other programs. They don't see it when somebody has
    // tidied away the file that has the locks, or when they are of an earlier version.
    bool HasKeptOthersOff() const;
    bool AcquireLock(DBMgr::LockKind kind, std::int16_t& count, LockReturnInfoType* info);
    enum class Overtaken { inInternalFields, inUserFields, byRival };
    // Makes the record the newest one with this element's changes on top. Changes that a rival's
    // rule out stay as they are, and can't be saved: see DropChanges.
    Overtaken CatchUp();
    // Takes from a changed record what others had written in a transaction that was rolled back.
    void PutBack();
    // The attributes may be newer than the record. It is put back also when they are rolled back.
    void WatchAttributes();
    // What both do: `newest` is what the file has, or what the rollback has put back.
    Overtaken CarryOver(CAbstractEdListElement& newest, bool isPutBack);
    void ReleaseLock(DBMgr::LockKind kind, std::int16_t& count);
    // What Save does under the element's locks, and what it does inside the transaction.
    ResultCode SaveLocked(FormWinTag* form, void* editState);
    ResultCode SaveInTurn(SaveTurn& turn, FormWinTag* form, void* editState);
    template <class More>
    Util::Status WriteWith(More more);
    struct BeforeWrite;
    void TakeBackWrite(BeforeWrite former);
    Util::Status CheckAndStoreRecord();
    Util::Status SettlePlace();
    Util::Status StoreRecord();
    // Takes over what has changed in the file and not here.
    Util::Status TakeNewerInternalFields();
    // False where others have changed the same field as this element, which then keeps all.
    bool TakeInternalFields(const void* newest);
    Util::Status ChangeParts(int whole);
    Util::Status CheckMayBeDeleted(bool inUseChecked);
    // Whether a rollback has taken away the record that the element had added, and still holds.
    bool HasLostRecord() const;
    // Makes it a new element again, with all that it holds.
    void BecomeNewAgain();
    // The users' fields as they were read, without attributes that were set since.
    std::unique_ptr<ELRefCountedData> CopyUserFieldsOf(ELRefCountedData& data);
    std::unique_ptr<ELRefCountedData> CopyInternalFieldsOf(ELRefCountedData& data);
    // Null for a list without attributes.
    CAttributeContainer* GetAttributesIn(ELRefCountedData& data) const;
    // Attributes are set without the element's knowledge, but are a user's change like any other.
    bool HasSetAttributes() const;
    void NoteSetAttributes();
    // Whether it had saved users' fields in a transaction that was rolled back, and has neither
    // saved them again nor given them up: they go with the next save or write.
    bool HasLostUserFields() const;
    // What outlasts that the users' fields are read again, and is taken up afterwards.
    struct Kept {
        OwnWrites::Record written;
        std::unique_ptr<CAttributeContainer> attributes;
    };
    Kept KeepOwn();
    void TakeUp(Kept kept);
    // See OwnWrites.
    OwnWrites::Record TakeBackOthers();
    // The internal fields go with a rollback, but for what was changed since they were written.
    void TakeBackInternalFields();
    // Where setters change the row of the list cache at once: makes it what the file has again.
    void RestoreRow();

    EdListTag* m_list;
    EDLConfirm* m_confirm = nullptr;
    mutable EDLConfirm* m_ownConfirm = nullptr;                // made when somebody asks for one
    mutable std::unique_ptr<CAbstractEdListElement> m_stored;  // see GetStoredData
    std::unique_ptr<ELRefCountedData> m_unchanged;             // see KeepUnchangedRecord
    std::unique_ptr<ELRefCountedData> m_unchangedInternal;
    CSimpleAdvisorSite* m_nameListeners = nullptr;
    CSimpleAdvisorSite* m_hiddenListeners = nullptr;
    std::int32_t m_recNum = 0;
    FeatureType m_feature;
    std::int16_t m_writeLocks = 0;
    std::int16_t m_internalLocks = 0;
    std::int16_t m_useLocks = 0;
    std::uint8_t m_dirty = 0;  // of the kinds of fields, as WriteFlags
    bool m_isBeingSaved : 1 = false;
    bool m_wasSavedAsNew : 1 = false;
    bool m_changesRow : 1 = false;  // see GetRowToChange
    // Whether another user has changed what getters had answered. The next edit may be based on
    // that, and is refused once.
    mutable bool m_hasOldAnswers : 1 = false;
    // ListCache::GetForeignEdits when its answers were last judged; 0 while there are none.
    mutable std::uint32_t m_answered = 0;
    // See DBManager::CountOpenings. 0 until it is used while a company file is open.
    std::int32_t m_opening = 0;
};
// Writes the header of an element's row from what the element says.
void EdListFillHeaderInfo(unsigned char* row, const CAbstractEdListElement& element);

// Records embed whole elements of other lists at fixed places.
static_assert(sizeof(CAbstractEdListElement) == 96);
