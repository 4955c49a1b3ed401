// The dialog in which the choices of a pick list are typed, one on each line, and sorted.
#pragma once

#include <vector>

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/formsmith/dialog.h"
#include "platform/toolbench/advisor_site.h"

// Orders texts as people do: numbers by their value, so that "Bin 2" comes before "Bin 10", and
// digits after a 0 as a fraction. White space doesn't count.
int NaturalCompare(const Util::TString& first, const Util::TString& second, bool caseSensitive);

class EditCustomMultiPick : public Dialog {
  public:
    static constexpr short form = 700;
    enum Object : short { choicesField = 100, ownTextBox = 101, sortButton = 102 };
    static constexpr std::size_t mostChoices = 100;

    // Answers the button that closed it. After OK the data type has the choices, and the type id
    // that says whether other texts are allowed too.
    short ShowDialog(FormWinTag* parent, CustomFieldsDataType& type);

    void SetChoices(const std::vector<Util::TString>& choices);
    // The lines as choices: trimmed, cut, and no more than there may be. When it is interactive, a
    // person is asked before anything is lost, and told when there is no choice.
    FormClickReturnType RetrieveChoices(std::vector<Util::TString>& choices,
                                        bool interactive) const;
    static FormClickReturnType GetConfirmation(bool tooMany, bool tooLong);
    FormClickReturnType OnObjClick(short object);
    // 1 swallows a letter for which its line has no room.
    long OnBeforeKey(const KeyEvenInfoTag& key, short object) const;

    const Util::TString& GetText() const { return m_text; }
    ResultCode SetText(const Util::TString& text, CBFunctor0 sender = {});
    FOBinder<Util::TString, const Util::TString&, const Util::TString&>* TextBinder();

    unsigned char GetAllowOwnText() const { return m_allowOwnText; }
    ResultCode SetAllowOwnText(unsigned char allowed, CBFunctor0 sender = {});
    void AdviseAllowOwnText(CBFunctor0 listener) { m_flagListeners.Advise(listener); }
    void UnadviseAllowOwnText(CBFunctor0 listener) { m_flagListeners.Unadvise(listener); }
    FOBinder<unsigned char, unsigned char, unsigned char>* AllowTextBinder();

  private:
    void OnReady() override;
    FormClickReturnType OnClicked(short object) override { return OnObjClick(object); }
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t,
                         std::int64_t lData2) override;

    Util::TString m_text;
    unsigned char m_allowOwnText = 1;
    CSimpleAdvisorSite m_textListeners, m_flagListeners;
};
