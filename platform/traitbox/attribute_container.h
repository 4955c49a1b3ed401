// The extra attributes of one list element: texts that other parts of the application keep with it
// under a name, such as custom field values. Every record that can have them embeds a container.
//
// The attributes are read from the company file when somebody first asks for them, and move with
// the container: a copy that is bound to another record can be saved there.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

// Records embed containers at odd places.
#pragma pack(push, 1)

class CAttributeContainerBase {
  public:
    CAttributeContainerBase() = default;
    CAttributeContainerBase(const CAttributeContainerBase& other) { *this = other; }
    CAttributeContainerBase& operator=(const CAttributeContainerBase& other);
    ~CAttributeContainerBase() {
        delete m_attributes;
        delete m_former;
    }

    // The same attributes, whosever they are.
    bool operator==(const CAttributeContainerBase& other) const;

    // Attributes are told apart by name and owner, the id of whoever defined them. Null when the
    // element has no such attribute; the text lives until the container changes.
    const std::string* Find(std::string_view name, std::string_view owner) const;
    ResultCode Set(std::string_view name, std::string_view owner, std::string_view value);

    // Forgets the attributes and whose they are. Those in the company file stay.
    void ClearAttributes();
    // Drops attributes with a name or value that is not valid, as other programs may have written
    // them, and answers whether there were any.
    bool CleanAttributes();

    // Takes the attributes as they are in the company file now.
    Util::Status Read() const;
    // The same, but what was set since they were last read stays.
    Util::Status ReadOthers();
    // For an element that is new in the file, and so has no others there.
    void BeginWithNone() {
        if (!m_attributes) Hold({});
    }
    // Reads them if nobody has asked for them yet.
    void ReadOnce() const { Get(); }
    // Whether any was set since they were last read or saved, and the way back.
    bool IsChanged() const { return m_former; }
    void TakeBackChanges();
    // Brings attributes that were changed from `before` up to `newest`: what was changed stays.
    void TakeOver(const CAttributeContainerBase& before, const CAttributeContainerBase& newest);
    // Writes what differs from the company file, inside the caller's transaction.
    Util::Status Save() const;
    // Whether any has another value than when they were last read or saved.
    bool AttributesNeedToBeSaved() const;

  protected:
    void Bind(OvEnumerations::EdListTypeType list, int recNum);

    OvEnumerations::EdListTypeType m_list = OvEnumerations::EL_NONE;
    std::int32_t m_recNum = 0;

  private:
    using Attributes = std::map<std::pair<std::string, std::string>, std::string>;

    bool HasPlace() const { return m_recNum > 0 && m_recNum != newRecNum; }
    const Attributes& Get() const;
    Util::Status ReadStored(Attributes& stored) const;
    void Hold(Attributes attributes) const;
    void ForgetFormer() const {
        delete m_former;
        m_former = nullptr;
    }
    Util::Status Write() const;
    void TakeOver(const Attributes& before, const Attributes& newest);

    mutable Attributes* m_attributes = nullptr;  // null until they are read
    mutable Attributes* m_former = nullptr;      // before the first was set; null while none is
};

// Those of the company file as a whole.
class CCompanyFileAttributeContainer : public CAttributeContainerBase {
  public:
    CCompanyFileAttributeContainer() { Bind(OvEnumerations::EL_NONE, 1); }
};

class CAttributeContainer : public CAttributeContainerBase {
  public:
    void SetRecNum(int recNum) { Bind(m_list, recNum); }
    // Binds the container to its element, which does this whenever it hands out the container. The
    // number is the list's bit among the lists that an attribute definition is for.
    void SetListOwnerAccessFlag(std::int32_t, const ElementRef& element) {
        Bind(element.GetEdListType(), element.GetRecNum());
    }

  private:
    char m_reserved[60] = {};
};

#pragma pack(pop)
static_assert(sizeof(CAttributeContainer) == 82 && alignof(CAttributeContainer) == 1);

// When a definition gets another name, the values that elements have for it go along. Inside the
// caller's transaction, whose Commit answers a failure.
void RenameAttributes(std::string_view owner, std::string_view from, std::string_view to);
