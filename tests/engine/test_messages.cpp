// The messages between the engine and the lists: that each is still sent at its moment, and that
// the lists which have an answer still give it.
#include <map>
#include <memory>
#include <set>

#include "frame/registry.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/jobs/job_type_list.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cproj.h"
#include "platform/extrapack/search_subform.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/form_questions.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/search_messages.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

// While it lives, all lists have a procedure that notes their messages and passes them on. Lists
// can't change theirs, so each is made anew in its place, with no company file open.
class Eavesdropper {
  public:
    // Note is later looked up by the list's address, so the real procedure must be stored under
    // that address before the list is remade with Note in its place. The lambda does both in that
    // order: it fills the map, then returns Note.
    Eavesdropper() {
        Remake([](const EdListTag& list) {
            procedures[&list] = list.m_procedure;
            return Note;
        });
    }
    // Puts the stored procedures back. A list that wasn't there at construction has no entry, so
    // at() would throw, and an exception out of a destructor ends the program. No list may be
    // added while an Eavesdropper lives.
    ~Eavesdropper() {
        Remake([](const EdListTag& list) { return procedures.at(&list); });
    }

    using Messages = std::set<int>;
    // Hands over what the list has received since the last call and leaves an empty set behind. A
    // list that has received nothing gives an empty set too, as operator[] creates one.
    static Messages Take(EdListTypeType list) { return std::exchange(heard[list], {}); }

  private:
    static void Remake(EdListTag::Procedure (*choose)(const EdListTag& list)) {
        // Each goes to the end of the engine's lists, so that they keep their order.
        for (int count = EdListListHowMany(); count > 0; --count) {
            // Taking the first one each time works because the remade list goes to the end. With
            // lists A, B, C the rounds give B C A, then C A B, then A B C, so after three rounds
            // each has had its turn once.
            EdListTag* list = EdListListGetEdList(1);
            // This has to be a copy: the original is part of the list and is gone after
            // destroy_at, while construct_at still needs it.
            ListDescription description = list->m_description;
            description.procedure = choose(*list);
            // Destroying and constructing in the same memory keeps the list's address. Pointers to
            // it that others hold stay usable, and the address can serve as the key of the map in
            // both passes.
            std::destroy_at(list);
            std::construct_at(list, description);
        }
    }
    // Runs in place of the list's own procedure. It hands on all arguments and returns the real
    // answer unchanged, so that the engine behaves as it would without a listener. The message is
    // noted first, whatever the procedure then does with it.
    static std::int64_t Note(EdListTag* list, short view, EdProcMsgType message,
                             std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
        heard[list->m_type].insert(message);
        return procedures.at(list)(list, view, message, lData1, lData2, lData3);
    }

    // Static because a procedure is a plain function pointer: Note gets no Eavesdropper object and
    // must find its data without one. For the same reason two of them can't live at once, as the
    // second would store Note as the real procedure and Note would then call itself.
    static inline std::map<const EdListTag*, EdListTag::Procedure> procedures;
    // Sets hold neither order nor number, so a test can ask whether a message came, but not when
    // or how often. The contents outlive a single test, which is why a test empties its list's set
    // before it relies on it.
    static inline std::map<int, Messages> heard;
};

}  // namespace

// The lists are remade before the company file is opened, and after it is closed.
class MessageTest : protected Eavesdropper, public ListTest {
  protected:
    static constexpr auto type = EL_ACCNT;
    // Members are initialised after the base classes, so the lists have been remade by the time
    // this pointer is fetched.
    EdListTag* const list = EdListTypeToList(type);

    // Record number 0 gives an element that has not been saved yet, as the moment of adding from a
    // field uses it.
    std::unique_ptr<Element> Get(int recNum) const {
        return EdListInstantiateClass(list, recNum, featurePlain);
    }
};

// The moments are one continuous story about two accounts, and their order matters. The window
// must be open before it is searched, the form must be open before it is asked about, and the
// entry can be outdented only after the move has put it below the first. A new moment has to fit
// the state that the ones before it leave behind.
TEST_F(MessageTest, EachIsSentAtItsMoment) {
    const int first = AddTo(type), second = AddTo(type);
    // The window and the form are set by one moment and used by later ones. They live outside the
    // table because its lambdas capture them by reference.
    EdListWindow* window = nullptr;
    FormWinTag* form = nullptr;
    const auto openForm = [&] { form = EdListDoEdit(list, 0, second); };
    const struct {
        const char* moment;
        std::function<void()> happens;
        Messages messages;
    } moments[] = {
        {"bring the company file up to date",
         [&] {
             SetVersion(300);
             Reopen();
         },
         {ELMSG_UPDATE_DATA, ELMSG_POST_LOAD_UPDATE}},
        {"make another company file",
         [&] { EXPECT_OK(CreateCompany(folder / "other.orv", "Ann")); },
         {ELMSG_LIST_TERM, ELMSG_CREATE_DEFAULT_ELEMENTS, ELMSG_LIST_INIT, ELMSG_REGISTER_COMPONENT,
          ELMSG_FILL_HELP_INFO}},
        {"open the first one again",
         [&] { Reopen(); },
         {ELMSG_LIST_TERM, ELMSG_LIST_INIT, ELMSG_REGISTER_COMPONENT, ELMSG_FILL_HELP_INFO}},
        {"open the window",
         [&] {
             // The procedure answers with an integer that carries a pointer. It is turned back
             // into a search handler here and handed to the new window.
             window = EdListPopup(list, 0).CreateEdListPopup(
                 0, ListData::Pointer<ElfListSubformHandler>(list->Send(ELMSG_NEW_SEARCH_HANDLER)));
         },
         {ELMSG_GET_LIST_TITLE, ELMSG_GET_COLUMN_TITLE, ELMSG_GET_LIST_FLAGS,
          ELMSG_LIST_WINDOW_OPENED, ELMSG_MAP_COLUMN_TO_FIELD, ELMSG_CREATE_MENU,
          ELMSG_ADD_CONTEXT_COMMANDS, ELMSG_LOAD_VIEW_PREF, ELMSG_QUERY_FIELD_HIDDEN,
          ELMSG_FILL_HELP_INFO}},
        {"search", [&] { window->Search("Q"); }, {ELMSG_SEARCH_CHANGED}},
        {"look at it",
         [&] { window->GetLook(); },
         {ELMSG_QUERY_LIST_EMPTY, ELMSG_GET_PAYROLL_OPTION, ELMSG_QUERY_SEARCH_ENABLED}},
        {"select",
         [&] { window->Select(first); },
         {ELMSG_CURRENT_ELEMENT_CHANGED, ELMSG_GET_ELEMENT_FLAGS}},
        {"offer the menu", [&] { window->GetMenu(); }, {ELMSG_ENABLE_MENU}},
        {"run a command", [&] { window->DoCommand(menuReport); }, {ELMSG_LIST_COMMAND}},
        {"run an action", [&] { EdListDoAction(*window, 1); }, {83}},
        {"show it flat",
         [&] { window->SetFlat(true); },
         {ELMSG_SAVE_VIEW_PREF, ELMSG_FILL_HELP_INFO}},
        {"close the window", [&] { EdListCloseWindow(window); }, {ELMSG_LIST_WINDOW_CLOSED}},
        {"open the form",
         openForm,
         {ELMSG_OPEN_EDIT_FORM, ELMSG_INIT_EDIT_FORM, ELMSG_GET_FIRST_FIELD,
          ELMSG_QUERY_FORM_IS_SUB, ELMSG_REPOSITION_FORM, ELMSG_SET_FORM_TITLE,
          ELMSG_ADJUST_FORM_FOR_EDIT}},
        {"ask about it",
         [&] {
             // None of these calls changes which forms are open; they are put together so that one
             // moment covers the questions about a form's help, look, area and fit.
             EdListGetFormHelp(form);
             EdListGetFormLook(form);
             EdListGetObjectLook(form, 1);
             EdListGetFormArea(form, 1);
             EdListFitForm(form);
         },
         {ELMSG_GET_FORM_HELP, ELMSG_GET_DROP_WIDTH, ELMSG_GET_DROP_COLUMN,
          ELMSG_QUERY_HAS_TOOL_TIP, ELMSG_SHOW_HELPER_WINDOW, ELMSG_FIT_FORM,
          ELMSG_QUERY_FORM_HAS_AREA, ELMSG_GET_FORM_AREA_KIND}},
        {"go to a field", [&] { form->Send(formFieldFocused); }, {ELMSG_FORM_STEP}},
        {"open another one", [&] { EdListDoEdit(list, 0, first); }, {ELMSG_CAN_OPEN_FORM}},
        {"close it",
         [&] { FormWinClose(FormWinGetOpen().back(), saveNothing, 0); },
         {ELMSG_EDIT_FORM_DESTROYED, ELMSG_DROP_FORM_SUBSCRIBER}},
        {"make inactive",
         [&] {
             // The form for this same account is still open here, and the next moment saves it.
             // Only the form for the first account was closed in between.
             const auto element = Get(second);
             element->SetIsHidden(true, CBFunctor0());
             EXPECT_EQ(element->Save(), Result::ok);
         },
         {ELMSG_HIDDEN_FLAG_CHANGED}},
        {"save the form",
         [&] { form->Click(buttonOK); },
         {ELMSG_EDIT_FORM_DESTROYED, ELMSG_GET_UNDO_INFO, ELMSG_DROP_FORM_SUBSCRIBER,
          ELMSG_FORM_SAVED}},
        {"move",
         [&] { EXPECT_TRUE(EdListDoMove(list, 0, second, first)); },
         {ELMSG_VALIDATE_MOVE, ELMSG_GET_UNDO_INFO}},
        {"outdent",
         [&] { EXPECT_TRUE(EdListDoOutdent(list, 0, second)); },
         {ELMSG_VALIDATE_SUB_LEVEL, ELMSG_GET_UNDO_INFO}},
        {"undo",
         [&] { EXPECT_TRUE(EdListUndoLastEdit()); },
         {ELMSG_APPLY_UNDO, ELMSG_FREE_UNDO_INFO}},
        {"add from a field",
         [&] {
             // The question is answered twice, first with No and then with Yes. After Yes a form
             // opens for the new entry, and person.use clicks OK in it; without that, nothing in
             // this moment would close it.
             person.clicks = {"&No"};
             EdListMaybeAddNewItem(Get(0).get(), list, 0, 0, nullptr, "New", nullptr, nullptr);
             person.clicks = {"&Yes"};
             person.use = [](FormWinTag& opened) { opened.Click(buttonOK); };
             EdListMaybeAddNewItem(Get(0).get(), list, 0, 0, nullptr, "New", nullptr, nullptr);
         },
         {ELMSG_GET_ELEMENT_VIEW, ELMSG_EDITS_ITSELF, ELMSG_FIND_TYPED_NAME, ELMSG_ASK_TO_ADD}},
        {"repair", [&] { EdListVerify(list, true); }, {ELMSG_CLEAN_ATTRIBUTES}},
        {"clean up",
         [&] { EXPECT_TRUE(EdListPurge({type})); },
         {ELMSG_PURGE_BEGIN, ELMSG_PURGE_DELETE_UNUSED, ELMSG_PURGE_END,
          ELMSG_PURGE_MARK_REFERENCES}},
    };
    for (const auto& [moment, happens, messages] : moments) {
        // Throws away what came before this moment, such as the messages from adding the two
        // accounts, so that an earlier message can't satisfy a later row.
        Take(type);
        happens();
        const Messages heard = Take(type);
        // Only missing messages count as failures. Others may arrive as well, so a row need not
        // name all that its moment causes.
        for (const int message : messages) {
            EXPECT_TRUE(heard.contains(message)) << moment << ": " << message;
        }
    }
}

// Asks each list each question and compares the answer with the table in both directions. A list
// that is named but silent fails, and so does one that answers without being named. Whoever adds a
// list or teaches one a new answer has to change the rows here.
TEST_F(MessageTest, EachIsAnsweredByTheListsThatHaveAnAnswer) {
    using Lists = std::set<EdListTypeType>;
    // Turns a short list of exceptions into the set of all other lists. With no exceptions it
    // gives every list, so a row with allBut({}) demands an answer from each of them.
    const auto allBut = [](const Lists& exceptions) {
        Lists lists;
        for (const ListRow& row : EveryList()) {
            if (!exceptions.contains(row.type)) lists.insert(row.type);
        }
        return lists;
    };
    using Asks = bool (*)(EdListTag & list, EdProcMsgType message, int recNum);
    const Asks isNotZero = [](EdListTag& list, EdProcMsgType message, int) {
        return list.SendUnchecked(message) != 0;
    };
    // Whether it writes anything into memory, whatever that holds.
    const Asks writes = [](EdListTag& list, EdProcMsgType message, int) {
        // One run would miss a list that writes the value already there. If a list writes 0 into
        // the first word, the run that starts with zeros still counts four unchanged words, but
        // the run that starts with ones counts three and reports the write. No written bit can
        // equal both starting values.
        for (const std::uint64_t before : {std::uint64_t{0}, ~std::uint64_t{0}}) {
            std::array<std::uint64_t, 4> words;
            words.fill(before);
            list.SendUnchecked(message, 0, words.data());
            if (std::ranges::count(words, before) < std::ssize(words)) return true;
        }
        return false;
    };
    const struct {
        // A plain int, since some rows give a bare number instead of a name. It becomes an
        // EdProcMsgType when the question is asked.
        int message;
        Asks asks;
        Lists lists;
    } table[] = {
        {ELMSG_QUERY_LIST_EMPTY, isNotZero,
         allBut({EL_JOB_TYPE, EL_MEMRPT, EL_ATTRIBUTE_DEF, EL_PRICE_RULE})},
        {ELMSG_GET_LIST_FLAGS,
         writes,
         {EL_ACCNT, EL_NAME, EL_ITEM, EL_MEMO, EL_MTRANS, EL_MEMRPT, EL_TODO, EL_BILLING_RATE_LEVEL,
          EL_PAY_SCHEDULE, EL_CURRENCY, EL_EXCHANGE_RATE_HISTORY, EL_LIST_REVIEW, EL_ITEM_SITE}},
        {ELMSG_GET_UNDO_INFO,
         [](EdListTag& list, EdProcMsgType, int recNum) {
             // Asked by way of ElementUndo, with a real record, instead of by sending the message
             // directly.
             return ElementUndo(&list, 0, recNum).IsPossible();
         },
         {EL_ACCNT, EL_NAME, EL_ITEM, EL_MEMRPT, EL_PAYITEM, EL_PRICE_LEVEL,
          EL_BILLING_RATE_LEVEL}},
        {25, isNotZero, {EL_MTRANS, EL_MEMRPT}},
        {ELMSG_GET_COLUMN_WIDTH, isNotZero,
         allBut({EL_CUSTOMER_TYPE, EL_VENDOR_TYPE, EL_JOB_TYPE, EL_MTRANS, EL_MEMRPT, EL_TODO,
                 EL_ATTRIBUTE_DEF, EL_PRICE_RULE})},
        {ELMSG_GET_EXTRA_COLUMN_WIDTHS,
         writes,
         {EL_ACCNT, EL_NAME, EL_ITEM, EL_SALES_REP, EL_SALES_TAX_CODE, EL_CURRENCY, EL_SITE}},
        {ELMSG_GET_COLUMN_OPTION, writes, {EL_ACCNT, EL_NAME, EL_MTRANS, EL_MEMRPT}},
        {33, isNotZero, {EL_MTRANS, EL_CUSTOM_STYLE}},
        {ELMSG_CREATE_MENU,
         [](EdListTag& list, EdProcMsgType message, int) {
             // The answer is a menu that the caller has to delete. The unique_ptr takes it over
             // and frees it as soon as the comparison is done.
             return std::unique_ptr<MenuInfo>(
                        ListData::Pointer<MenuInfo>(list.SendUnchecked(message))) != nullptr;
         },
         allBut({EL_JOB_TYPE, EL_ATTRIBUTE_DEF, EL_EXCHANGE_RATE_HISTORY, EL_LIST_REVIEW,
                 EL_ITEM_SITE})},
        {ELMSG_QUERY_SUPPORTED, isNotZero, allBut({})},
        {ELMSG_QUERY_SUPPORTED_4, isNotZero, {EL_VEHICLE, EL_BILLING_RATE_LEVEL, EL_PRICE_RULE}},
        {ELMSG_NEW_SEARCH_HANDLER,
         [](EdListTag& list, EdProcMsgType message, int) {
             return std::unique_ptr<ElfListSubformHandler>(ListData::Pointer<ElfListSubformHandler>(
                        list.SendUnchecked(message))) != nullptr;
         },
         // Names have one in their other views.
         allBut({EL_NAME, EL_JOB_TYPE, EL_MEMRPT, EL_TODO, EL_ATTRIBUTE_DEF, EL_PAYMENT_TEMPLATE,
                 EL_EXCHANGE_RATE_HISTORY, EL_LIST_REVIEW, EL_SITE, EL_ITEM_SITE, EL_PRICE_RULE,
                 EL_CATEGORY})},
        {ELMSG_QUERY_LIST_ENABLED,
         writes,
         {EL_CLASS, EL_PAYITEM, EL_PRICE_LEVEL, EL_SALES_TAX_CODE, EL_WORKERS_COMP_CODE, EL_UNIT,
          EL_SITE, EL_PRICE_RULE, EL_CATEGORY}},
        {ELMSG_LOAD_VIEW_PREF,
         writes,
         {EL_ACCNT, EL_NAME, EL_ITEM, EL_CLASS, EL_CUSTOMER_TYPE, EL_VENDOR_TYPE, EL_MTRANS,
          EL_MEMRPT, EL_SITE}},
        {ELMSG_COUNT_ACTIVE, writes, {EL_NAME, EL_ATTRIBUTE_DEF}},
        {ELMSG_QUERY_SUPPORTED_5, isNotZero, {EL_NAME, EL_ITEM}},
        {116, isNotZero, {EL_CUSTOM_STYLE}},
        {ELMSG_QUERY_SUPPORTED_2, isNotZero, {EL_EXCHANGE_RATE_HISTORY, EL_ITEM_SITE, EL_CATEGORY}},
        {ELMSG_QUERY_SUPPORTED_3, isNotZero, {EL_CURRENCY}},
        {ELMSG_NEW_CONTEXT_INFO,
         [](EdListTag& list, EdProcMsgType, int recNum) {
             return EdListNewContextInfo(*EdListInstantiateClass(&list, recNum, featurePlain)) !=
                    nullptr;
         },
         {EL_ACCNT, EL_NAME, EL_ITEM}},
        {ELMSG_QUERY_SUPPORTED_6, isNotZero, {EL_NAME, EL_ITEM, EL_CUSTOM_STYLE}},
        {ELMSG_QUERY_POPUP_SUPPORTED, isNotZero, {EL_SITE}},
    };
    for (const ListRow& row : EveryList()) {
        EdListTag& asked = *EdListTypeToList(row.type);
        // An entry is added to each list before it is asked, because the questions about undo and
        // context information need a record to work on.
        const int recNum = AddTo(row.type);
        for (const auto& [message, asks, lists] : table) {
            EXPECT_EQ(asks(asked, EdProcMsgType{message}, recNum), lists.contains(row.type))
                << asked.m_description.name << ": " << message;
        }
    }
}

// An open form for a part has to show what happens to the part's whole, which is saved through a
// different element. The same steps run for five lists, and each must behave alike.
TEST_F(MessageTest, FormsFollowWhoeverMakesAnEntryOrItsWholeInactive) {
    Prefer([](PrefsTag& preferences) { preferences.SetText("ActivateCategories", "1"); });
    // Each list comes with its own info because the number of the field for inactive entries is
    // taken from there, not fixed in the test.
    const std::pair<EdListTypeType, const SmallListInfo&> lists[] = {
        {EL_ACCNT, CAccnt::info},
        {EL_ITEM, CItem::info},
        {EL_CATEGORY, CCategory::info},
        {EL_CLASS, CClass::info},
        {EL_CUSTOMER_TYPE, CCustType::info},
    };
    for (const auto& [followed, info] : lists) {
        SCOPED_TRACE(followed);
        EdListTag* const tree = EdListTypeToList(followed);
        const int top = AddTo(followed), part = AddTo(followed, top);
        const auto whole = EdListInstantiateClass(tree, top, featurePlain);
        FormWinTag* form = EdListDoEdit(tree, whole->GetView(), part);
        ASSERT_NE(form, nullptr);
        // A reference into the open form, so the checks below read the box as it is at that
        // moment, after each save of the whole.
        const FormObjTag& box = *form->Find(info.hiddenField);
        // Setting the flag must succeed each time, even when the commit is going to fail. The
        // result therefore tells about Save alone.
        const auto save = [&](bool isHidden) {
            EXPECT_EQ(whole->SetIsHidden(isHidden, CBFunctor0()), Result::ok);
            return !Result::Failed(whole->Save());
        };
        {
            // Commits fail only inside this block. The box must then still read "0" and be
            // enabled, since the form may follow only a change that was really stored.
            const FailingCommits failing;
            EXPECT_FALSE(save(true));
        }
        WhatWasSaid();
        EXPECT_EQ(std::pair(box.GetText(), box.enabled), std::pair(std::string("0"), true));
        EXPECT_TRUE(save(true)) << Element::LastFailure();
        // While the whole is inactive the part must be too, so its box is ticked and locked.
        EXPECT_EQ(std::pair(box.GetText(), box.enabled), std::pair(std::string("1"), false));
        EXPECT_TRUE(save(false)) << Element::LastFailure();
        // When the whole becomes active again the box is unlocked but stays ticked: the part
        // doesn't become active by itself, the user has to decide that.
        EXPECT_EQ(std::pair(box.GetText(), box.enabled), std::pair(std::string("1"), true));

        // The click takes the tick away, from "1" to "0", and OK stores it. The part is then read
        // back as an active entry.
        form->Click(info.hiddenField);
        form->Click(buttonOK);
        // OK must have closed the form, or it would still be open when the next list has its turn.
        EXPECT_TRUE(FormWinGetOpen().empty()) << LastMessage();
        EXPECT_FALSE(EdListInstantiateClass(tree, part, featureFreshCopy)->GetIsHidden());
    }
}
