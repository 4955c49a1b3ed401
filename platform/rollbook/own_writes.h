// What an element has written of its record in transactions that may still be rolled back, in whole
// or in part. It then tries again what it had changed there, but not what others had.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/rollbook/write_fate.h"

class DataListInfo;
class ELRefCountedData;

class OwnWrites {
  public:
    // Records that have the users' fields.
    using Record = std::shared_ptr<ELRefCountedData>;
    using Fate = std::shared_ptr<const WriteFate>;

    // What the element had changed and has written, as it was before.
    struct Written {
        bool isOfUserFields;
        Record userFields;      // null for a new record
        Record internalFields;  // null if none was changed
    };
    void Note(Fate fate, Written before);
    // It had written `own`, or changed it since then, and goes on from `seen`.
    void NoteOthers(const DataListInfo& layout, Record own, Record seen);

    // Whether a rollback may still take users' fields away.
    bool MayLoseUserFields() const;
    // Forgets what a rollback has taken away of internal fields. The answer is what they were
    // before the first such change; null if none was lost.
    Record ForgetLostInternalFields();
    // Forgets what a rollback has taken away, or can't any more. The answer is what the users'
    // fields were before the first such change; null if none was lost.
    Record ForgetLost();
    // The same, after taking back in the element's record what others had written since. `copy`
    // makes a copy of users' fields.
    using Copy = std::function<Record(ELRefCountedData&)>;
    Record TakeBackOthers(const DataListInfo& layout, void* record, const Copy& copy);

  private:
    struct Step {
        Fate fate;  // null where others had written
        Written before;
        Record after;  // what others had written

        bool IsLost() const { return fate && fate->state == WriteFate::lost; }
    };

    std::vector<Step>::iterator FindLostUserFields();

    std::vector<Step> m_steps;
};
