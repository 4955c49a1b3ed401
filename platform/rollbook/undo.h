// Taking back the last edit, move or deletion of an element. Lists that can do it keep a copy of
// the element from just before the change. The element comes back, with the parts that became
// inactive with it, and after a deletion in the fields that named it. What else the change did to
// others, such as a transaction that it made, stays.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "platform/rollbook/list.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/notifications.h"

class EdListWindow;

class ElementUndo final : CNotify<CNotifyDataEdListElement>,
                          CNotify<CNotifyDataEdListElementSaving> {
  public:
    enum Purpose { ofChange, ofDeletion };

    // Asks the list for a copy of the stored record; a new element has none.
    ElementUndo(EdListTag* list, short view, int recNum, Purpose purpose = ofChange);
    ~ElementUndo() override;

    // Whether the copy that a list is just asked for is that of an element which is to be deleted.
    // More goes with it than an edit can change.
    static bool IsOfDeletion();
    // Makes this the change that EdListUndoLastEdit takes back, once it has been made.
    static void Remember(std::unique_ptr<ElementUndo> undo);

    // The copy is of no use any more after another change of the list here, or of the record by
    // another user: writing it back would destroy that change.
    bool IsPossible() const { return m_info.saved && m_overtaken == Overtaken::never; }
    // See EdListCheckUndo.
    Util::Status Check(const EdListWindow& window) const;
    // Has the list write the copy back, and tells what has come back.
    bool Apply(std::string& told);
    // Whether the part of the element that is just being written back became inactive with it, and
    // nobody has changed that since.
    static bool Reactivates(const CAbstractEdListElement& part);

  private:
    enum class Overtaken { never, here, byOtherUser };

    void OnNotify(const CNotifyDataEdListElement* change) override;
    // Others may have changed what is kept beside the record since the copy was made.
    void OnNotify(const CNotifyDataEdListElementSaving* save) override;
    // A person sees only that the element itself is inactive now.
    void TellOfParts() const;
    void TakeCopy();
    void FreeCopy();

    EdListTag* m_list;
    short m_view;
    UndoInfoTag m_info;
    std::int64_t m_foreignChanges = 0;  // when the copy was made
    bool m_isMade = false;              // the change, after which the copy stays
    Overtaken m_overtaken = Overtaken::never;
    std::set<int> m_madeInactive;  // by the change
    // After a deletion.
    std::optional<NamingFields> m_namingFields;
};

// Whether a person who sees the window can take the last change back, and if not, why. Nobody takes
// back what they don't see.
Util::Status EdListCheckUndo(const EdListWindow& window);
// False when there is nothing to take back, or when that is refused: then the person has been told
// why, and may try again. Otherwise `told` gets a sentence on what has come back.
bool EdListUndoLastEdit(std::string* told = nullptr);

// What a list does on ELMSG_APPLY_UNDO with its copy, an element with featureFreshCopy that has
// read its record: saves it by all the rules of a save, over its record or, when that was deleted,
// as a new one. `prepare` may change the element before. Answers the record number, 0 after telling
// the person why not.
int EdListWriteBack(const CAbstractEdListElement& kept,
                    const std::function<void(CAbstractEdListElement&)>& prepare = {});

// Whether the element is just being written back. It has been in the list as it is, so it needn't
// have what must be entered in a new one.
bool EdListIsRestored(const CAbstractEdListElement& element);

// Copies one record of the list into another.
void EdListCopyDiskBuffer(EdListTag* list, short view, void* to, const void* from);
