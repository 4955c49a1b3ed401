/*
 * Tests the item categories of a company: saving, nesting, moving, deleting and purging them,
 * their forms, and how filters by category combine. The fixture switches categories on and
 * registers itself as the tracking service, so logged events gather in one string until TakeEvents
 * empties it. The tests act through records, forms, dialogs or list commands, then look at result
 * codes, messages, events and the names in the list. Several of them rely on record numbers:
 * AddCategory makes the default category before its own, so in an empty list that one gets number
 * 1 and the others follow.
 */
#include <filesystem>
#include <fstream>

#include "lists/items/categorymoveform.h"
#include "lists/items/categoryrecord.h"
#include "lists/pricing/el_cpricerule.h"
#include "platform/basekit/configuration.h"
#include "platform/eventtally/functions.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/moves.h"
#include "tests/items/item_books.h"
#include "tests/store/setting.h"

using namespace CategoryForm;

namespace {

// A company that has categories switched on, and none yet.
class CategoryTest : public ItemBooksTest, TrackingServiceInterface {
  protected:
    CategoryTest() {
        Prefer([](PrefsTag& prefs) { prefs.SetActivateCategories(true); });
        SetTrackingService(this);
    }
    // The fixture is itself the registered service, so it has to be taken out here. Otherwise the
    // registered pointer would outlive the object.
    ~CategoryTest() override { SetTrackingService(nullptr); }

    static CCategory Get(int recNum) { return CCategory(recNum, featurePlain); }
    // The default category is made first, so it exists whatever a test adds. A parent of 0 puts
    // the new category at the top level. The description, "All Tools" for Tools, is what the test
    // of the move dialog looks for in its label.
    static int AddCategory(const char* name, int parent = 0) {
        EXPECT_EQ(CCategory::CreateDefaultCategory(), Result::ok);
        CCategory category(0, featurePlain);
        category.SetName(name);
        category.SetDescription((std::string("All ") + name).c_str());
        category.SetParent(Get(parent));
        EXPECT_EQ(category.Save(), Result::ok) << name;
        return category.GetRecNum();
    }
    CItem File(const char* name, int category) {
        return AddItem(name, ITEM_SERVICE, [&](CItem& item) { item.SetCategory(Get(category)); });
    }
    // Makes a price rule whose first condition is about items of this category. The rule keeps the
    // record number of the category as entity 0 of condition 0, where GetEntityId(0, 0) finds it
    // again. Enhanced pricing stays switched on afterwards.
    static int AddRuleFor(int category) {
        Prefer([](PrefsTag& prefs) { prefs.SetEnhancedPricing(true); });
        CPriceRule rule(Add<CPriceRule>("Sale"), featurePlain);
        rule.SetEntityTypeId(0, PriceCondition::items);
        rule.SetEntityColumnId(0, PriceCondition::category);
        rule.SetEntityId(0, 0, category);
        EXPECT_EQ(rule.Save(), Result::ok);
        return rule.GetRecNum();
    }
    // What a person hears last who chooses Delete, and agrees when asked.
    std::string Delete(int recNum, const char* click = "&Yes") {
        person.clicks = {click};
        CCategory category = Get(recNum);
        const EdListCommand command{menuDelete, EdListCommand::chosen};
        // The answer is 1 whether the category is deleted, refused or kept after a No. The outcome
        // shows only in the message, the list and the events.
        EXPECT_EQ(list->Send(ELMSG_LIST_COMMAND, 0, &command, &category), 1);
        return LastMessage();
    }
    std::string TakeEvents() {
        // Waiting application messages are handled first, so that an event logged by one of them
        // is included. The string is emptied with the reading, so each call answers just what came
        // since the one before.
        AppMsg::ProcessAll();
        return std::exchange(m_events, "");
    }

    EdListTag* const list = GetCategoryListPtr();

  private:
    bool IsEventEnabled(int) override { return true; }
    unsigned long GetTrackingId() override { return 1; }
    void LogEvent(int event, const char* text, int) override {
        // Events with another number are dropped. Several with this number run together without a
        // separator, so the tests search for a part of the text.
        if (event == 242) m_events += text;
    }
    std::string m_events;
};

// Evaluates its text once and keeps it, since TakeEvents empties what it reads and the text is
// needed a second time for the failure output. Being a macro, it reports the line of the test that
// failed.
#define EXPECT_SAYS(text, words)                                \
    do {                                                        \
        const std::string said = text;                          \
        EXPECT_NE(said.find(words), std::string::npos) << said; \
    } while (false)

TEST_F(CategoryTest, TheDefaultCategoryIsMadeOnceAndOnlyInAnEmptyList) {
    CCategory category;
    EXPECT_EQ(category.FindSpecial(specialFind), CCategory::noSpecialCategory);
    // The trigger lets reading work but makes each insert into the table fail, so the default
    // category is missing and can't be made.
    ASSERT_OK(
        Db().Execute("CREATE TRIGGER broken BEFORE INSERT ON item_categories"
                     " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
    EXPECT_EQ(CCategory::CreateDefaultCategory(), CategoryResult::defaultNotCreated);
    EXPECT_SAYS(LastMessage(), "couldn't be added");
    ASSERT_OK(Db().Execute("DROP TRIGGER broken"));
    EXPECT_EQ(category.FindSpecial(specialCreate), CCategory::specialCategoryMade);
    EXPECT_EQ(category.GetRecNum(), 1);
    EXPECT_EQ(category.FindSpecial(specialCreate), CCategory::specialCategoryFound);
    EXPECT_FALSE(category.DeleteElement());

    // Under another name the only record no longer counts as the default category. As the list
    // isn't empty either, no new one is made in its place.
    category.SetName("Other");
    ASSERT_TRUE(category.WriteToDisk());
    EXPECT_EQ(CCategory::CreateDefaultCategory(), CategoryResult::defaultNotCreated);
    // True means that the default category is still missing after the call, even though the call
    // was allowed to make it.
    EXPECT_TRUE(CCategory::VerifyMandatoryCategoriesExist(true));
    EXPECT_EQ(Names(list), "Other");
    // The fixture had switched this on; a list that can't have its default category has it off
    // again.
    EXPECT_FALSE(PrefGetPrefHandle()->GetActivateCategories());
}

TEST_F(CategoryTest, TheFirstCategoryFromCodeDoesNotBecomeTheDefaultOne) {
    // AddCategory isn't used here, as it would make the default category itself. Even so the list
    // has one afterwards, and Tools isn't it.
    EXPECT_NE(Add<CCategory>("Tools"), CCategory::GetDefaultCategoryId());
    EXPECT_FALSE(CCategory::VerifyMandatoryCategoriesExist(false));
    EXPECT_EQ(Names(list), "Tools Uncategorized");
}

TEST_F(CategoryTest, TheLimitOfTheListIsHandedOn) {
    const CCategory tools = Get(AddCategory("Tools"));
    EXPECT_GT(CCategory::GetMaxNumOfRecs(nullptr), 0);
    EXPECT_EQ(CCategory::GetMaxNumOfRecs(&tools), 0);
}

TEST_F(CategoryTest, OneThatIsTypedBelowAnInactiveOneIsInactive) {
    CCategory tools = Get(AddCategory("Tools"));
    tools.SetIsHidden(true);
    ASSERT_EQ(tools.Save(), Result::ok);
    CCategory added(0, featureSeparateEdit);
    // The blanks at the end must not get into the name, which is compared in full below.
    char typed[] = "Saws  ";
    // Only this tells the new category its parent. Nothing here makes it inactive; it takes that
    // over from Tools.
    EdListAddNewMiscData below(&tools);
    ASSERT_TRUE(added.SetupOrvaAdd(typed, 0, 0, &below));
    ASSERT_EQ(added.Save(), Result::ok);
    char name[1024];
    EXPECT_STREQ(Get(added.GetRecNum()).GetQualifiedName(name), "Tools:Saws");
    EXPECT_TRUE(Get(added.GetRecNum()).GetIsHidden());
}

TEST_F(CategoryTest, TheListIsUnloadedWhenCategoriesGoOffUnderAForm) {
    AddCategory("Tools");
    FormWinTag* form = EdListDoEdit(list, 0, 0);
    const ListIndex order = list->GetIndex();
    // This preference has nothing to do with categories, so the loaded index must stay the same
    // object.
    Prefer([](PrefsTag& prefs) { prefs.SetUseClasses(!prefs.GetUseClasses()); });
    EXPECT_EQ(list->GetIndex(), order);
    Prefer([](PrefsTag& prefs) { prefs.SetActivateCategories(false); });
    // First the objects are compared, then their contents: another object with the same records
    // shows that the list was unloaded and loaded again.
    EXPECT_NE(list->GetIndex(), order);
    EXPECT_EQ(*list->GetIndex(), *order);
    form->Click(buttonCancel);
}

TEST_F(CategoryTest, TheCheckOfAFileMakesTheDefaultCategoryWhenItMay) {
    Prefer([](PrefsTag& prefs) { prefs.SetDisableCategoriesFeature(true); });
    // With the feature disabled nothing counts as missing, although the list is empty.
    EXPECT_FALSE(CCategory::VerifyMandatoryCategoriesExist(true));
    Prefer([](PrefsTag& prefs) { prefs.SetDisableCategoriesFeature(false); });
    // Without leave to make the category, the check only reports that it is missing. The migration
    // status stays 0 and no form opens.
    EXPECT_TRUE(CCategory::VerifyMandatoryCategoriesExist(false));
    EXPECT_EQ(PrefGetPrefHandle()->GetCategoriesMigrationStatus(), 0);
    EXPECT_EQ(EdListDoEdit(list, 0, 0), nullptr);
    EXPECT_SAYS(LastMessage(), "preference \"ActivateCategories\"");
    // Now the check may make it, so nothing is missing any more and the status becomes 1.
    EXPECT_FALSE(CCategory::VerifyMandatoryCategoriesExist(true));
    EXPECT_EQ(PrefGetPrefHandle()->GetCategoriesMigrationStatus(), 1);
    EXPECT_EQ(Names(list), "Uncategorized");
}

TEST_F(CategoryTest, MasterCategoriesStopAtTheFirstFailure) {
    const auto masters = [] {
        // Each row is read as one word without separators: 2Uncategorized11 is id 2, parent 1 and
        // level 1. The blank after each row explains the one at the end of the expected texts.
        DBMgr::Statement rows = Db().Prepare(
            "SELECT id || name || parent_id || sub_level FROM master_categories"
            " WHERE description IS NULL");
        std::string all;
        while (rows.Next()) all += std::string(rows.GetText(0)) + " ";
        return all;
    };
    ASSERT_OK(CategoryRecord().InsertMasterCategories());
    EXPECT_EQ(masters(), "1Root00 2Uncategorized11 ");
    // Row 1 stays, so the second run already fails there. Had it gone on, it would have put row 2
    // back, and the last check would find both.
    ASSERT_OK(Db().Execute("DELETE FROM master_categories WHERE id = 2"));
    failedChecks.Expect("retStatus.Succeeded()");
    EXPECT_TRUE(CategoryRecord().InsertMasterCategories().Failed());
    EXPECT_EQ(masters(), "1Root00 ");
}

TEST_F(CategoryTest, EachRefusalHasItsWordsAndItsField) {
    // Two branches: Saws below Tools, and A, B, C and D one below the other. D is on the fourth
    // level, the last one allowed.
    const int tools = AddCategory("Tools"), saws = AddCategory("Saws", tools);
    const int a = AddCategory("A"), b = AddCategory("B", a);
    const int deepest = AddCategory("D", AddCategory("C", b));
    // A recNum of 0 is a new category, a parent of 0 is none, and 1 is the default category. The
    // second case shows that a name is taken across levels and whatever its case: Saws is below
    // Tools, yet saws at the top is refused.
    const struct {
        int recNum;
        const char* name;
        int parent;
        ResultCode code;
        const char* words;
        short focus;
    } cases[] = {
        {0, "  ", 0, ListResult::nameEmpty, "Enter a name", nameLabel},
        {0, "saws", 0, ListResult::nameExists, "named \"saws\"", nameLabel},
        {0, "Paint", 1, CategoryResult::defaultIsParent, "can't have sub-", parentField},
        {1, "Paint", 0, CategoryResult::defaultChanged, "can't be changed", nameLabel},
        {tools, "Tools", saws, CategoryResult::parentIsBelow, "part of itself", parentLabel},
        {a, "A", b, CategoryResult::parentIsBelow, "part of itself", parentLabel},
        {0, "Paint", deepest, CategoryResult::tooDeep, "than 4 levels", parentField},
    };
    for (const auto& c : cases) {
        // Makes sure that the case before has logged nothing. The one that is too deep does log an
        // event, so it has to stay last, where the check after the loop takes it.
        EXPECT_EQ(TakeEvents(), "");
        CCategory category(c.recNum, featureSeparateEdit);
        category.SetName(c.name);
        category.SetParent(Get(c.parent));
        EXPECT_EQ(category.Save(), c.code) << c.words;
        char text[1024] = "";
        Util::TString help;
        short focus = 0;
        EXPECT_TRUE(category.GetErrorStringForResult(c.code, text, help, focus));
        EXPECT_SAYS(LastMessage(), c.words);
        EXPECT_EQ(focus, c.focus) << c.words;
        // In server mode the words are looked for in the buffer instead of among the messages. The
        // mode has to end before the next case, which reads the messages again.
        SetServerMode(true);
        EXPECT_TRUE(category.GetErrorStringForResult(c.code, text, help, focus));
        SetServerMode(false);
        EXPECT_SAYS(std::string(text), c.words);
    }
    EXPECT_SAYS(TakeEvents(), "PARAMS=IsMaxSubCategoryError=true,IsAdmin=true");
    // Below D, Saws would be on the fifth level.
    EXPECT_FALSE(EdListDoMove(list, 0, saws, deepest));
    const CCategory moved = Get(saws), parent = Get(deepest);
    EXPECT_FALSE(CategoryValidateSubLevel(0, &moved, &parent, 4));
    EXPECT_SAYS(LastMessage(), "than 3 levels");
    EXPECT_EQ(EdListDoEdit(list, 0, 0, nullptr, &parent), nullptr);
    EXPECT_SAYS(LastMessage(), "Categories can be nested");
    // An item filed under Saws doesn't keep it from moving to the top level.
    File("Saw", saws);
    EXPECT_TRUE(EdListDoMove(list, 0, saws, 0));
}

TEST_F(CategoryTest, TheFormAddsAndEditsCategories) {
    FormWinTag* form = EdListDoEdit(list, 0, 0);
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->title, "New Category");
    EXPECT_EQ(form->focus, nameField);
    EXPECT_FALSE(form->Find(parentField)->enabled);
    form->Enter(nameField, " Tools");
    // The box is ticked but no parent is entered, so Tools is saved at the top level and the event
    // says IsSubCategory=false.
    form->Click(isSubBox);
    form->Click(buttonNext);
    EXPECT_SAYS(TakeEvents(),
                "Event=CATEGORIES,UserAction=SAVE_CATEGORY,AccessPoint=ADD_NEW_CATEGORY,PARAMS="
                "IsAddCategorySuccess=true,IsSubCategory=false,CategoryLevel=0,IsAdmin=true");
    form->Enter(nameField, "Saws");
    form->Enter(descriptionField, "With teeth");
    form->Click(isSubBox);
    EXPECT_EQ(form->Enter(parentField, "Tools"), Result::ok);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_SAYS(TakeEvents(), "IsAddCategorySuccess=true,IsSubCategory=true,CategoryLevel=1");
    EXPECT_EQ(Names(list), "Tools Saws Uncategorized");

    const EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(0, nullptr);
    EXPECT_EQ(window->m_columns[2].title, "Description");
    // The 3 is the record number of Saws, after the default category and Tools, and not its place:
    // in the list it stands second. The form below is opened with the same number.
    EXPECT_EQ(window->GetCell(3, window->m_columns[2]), "With teeth");
    EXPECT_EQ(window->GetIndent(3, window->m_columns[1]), 1);

    form = EdListDoEdit(list, 0, 3);
    EXPECT_EQ(form->title, "Edit Category");
    form->Click(isSubBox);
    // Categories go off under the open form, and what was begun there can still be saved. No
    // longer below Tools, Saws now sorts before it.
    Prefer([](PrefsTag& prefs) { prefs.SetActivateCategories(false); });
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_SAYS(TakeEvents(), "IsEditCategorySuccess=true,IsSubCategory=false,CategoryLevel=0");
    EXPECT_EQ(Names(list), "Saws Tools Uncategorized");
}

TEST_F(CategoryTest, ASaveThatIsRolledBackIsNoSuccess) {
    for (const int recNum : {0, AddCategory("Tools")}) {
        {
            // Rolls back at the end of the block what was saved within it. The events are read
            // only after that, so a Save that answers ok must not be logged as a success unless it
            // is committed. The rollback also frees the name Paint for the second round.
            const DBMgr::DMTransactionHelper neverCommitted;
            CCategory category(recNum, featureSeparateEdit);
            category.SetName("Paint");
            ASSERT_EQ(category.Save(), Result::ok);
        }
        EXPECT_EQ(TakeEvents(), "") << recNum;
    }
}

TEST_F(CategoryTest, FiltersAreCombinedAlongTheTree) {
    // The filter for a category has its record number plus 3 as its code. With the default
    // category as record 1, Tools is record 2 and code 5, and Saws is code 6. AddCategory wants
    // the record number of the parent, so the 3 is taken off again.
    constexpr int all = 3, none = 0;
    const int tools = all + AddCategory("Tools"), saws = all + AddCategory("Saws", tools - all);
    const int paint = all + AddCategory("Paint");
    // Where one filter lies within the other, the narrower is the result, in either order. Tools
    // and Paint share nothing, nor do Saws and Tools without its parts; the function then answers
    // false and the code is 0.
    const struct {
        int a, b, both;
        std::uint32_t flagsOfA = 0;
    } cases[] = {{all, paint, paint},
                 {tools, saws, saws},
                 {saws, tools, saws},
                 {tools, paint, none},
                 {tools, saws, none, EdListCritTag::withoutParts}};
    for (const auto& each : cases) {
        const EdListCritTag a{each.a, each.flagsOfA, {}}, b{each.b, 0, {}};
        EdListCritTag both;
        EXPECT_EQ(EdListCritAnd(list, 0, &both, &a, &b), each.both != none);
        EXPECT_EQ(both.code, each.both) << each.a << ' ' << each.b;
    }
}

TEST_F(CategoryTest, AFormsSubscriberEndsWithItsElement) {
    // Counts the handlers that are destroyed. The counter is held by reference, so it must outlive
    // the form whose element has the handler.
    struct Watched : CPrefsChangedHandlerForCategory {
        explicit Watched(int& ends) : CPrefsChangedHandlerForCategory(nullptr), ended(ends) {}
        ~Watched() override { ++ended; }
        int& ended;
    };
    int ended = 0;
    FormWinTag* form = EdListDoEdit(list, 0, 0);
    auto& edited = static_cast<CCategory&>(*EdListGetFormElement(form));
    edited.SetPrefHandler(new Watched(ended));
    // The element owns its handler: a second one replaces and destroys the first, and closing the
    // form destroys the second along with the element. After that, edited must not be used.
    edited.SetPrefHandler(new Watched(ended));
    EXPECT_EQ(ended, 1);
    form->Click(buttonCancel);
    EXPECT_EQ(ended, 2);
}

TEST_F(CategoryTest, DeletingAsksOrSaysWhatSpeaksAgainstIt) {
    const int tools = AddCategory("Tools"), saws = AddCategory("Saws", tools);
    const int paint = AddCategory("Paint"), oil = AddCategory("Oil", paint);
    AddCategory("Gloss", oil);
    // This item is two levels below Tools, so the refusal for Tools must come from the whole
    // branch and not just from its direct children.
    File("Jigsaw", AddCategory("Jigsaws", saws));
    EXPECT_SAYS(Delete(1), "default category");
    EXPECT_SAYS(Delete(tools), "because its sub-categories have items");
    File("Hammer", tools);
    EXPECT_SAYS(Delete(tools), "both \"Tools\" and");
    const int glue = AddCategory("Glue");
    File("Paste", glue);
    EXPECT_SAYS(Delete(glue), "because it has items");
    const int nails = AddCategory("Nails");
    // The rule is about Pins, but it protects Nails above it as well.
    AddRuleFor(AddCategory("Pins", nails));
    EXPECT_SAYS(Delete(nails), "a price rule");
    EXPECT_SAYS(Delete(oil, "&No"), "\"Oil\" and all its");
    EXPECT_EQ(TakeEvents(), "");

    // Oil and Gloss go along with Paint, as the names below show.
    EXPECT_SAYS(Delete(paint), "\"Paint\" and all its");
    EXPECT_SAYS(TakeEvents(), "PARAMS=IsDeleteCategorySuccess=true,IsAdmin=true");
    EXPECT_EQ(Names(list), "Glue Nails Pins Tools Saws Jigsaws Uncategorized");

    EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(glue, nullptr);
    // Unlike the command sent in Delete, this answer tells the cases apart: false for Glue, which
    // has an item, and true for Tape once the person agrees.
    EXPECT_FALSE(window->DoCommand(menuDelete));
    window->Select(AddCategory("Tape"));
    person.clicks = {"&Yes"};
    EXPECT_TRUE(window->DoCommand(menuDelete));
}

TEST_F(CategoryTest, TheDefaultCategoryStaysActive) {
    // The order counts: AddCategory makes the default category whose number is asked for next.
    CCategory other = Get(AddCategory("Tools")), standard = Get(CCategory::GetDefaultCategoryId());
    EXPECT_FALSE(EdListDoHideWithQuestion(0, &standard));
    EXPECT_SAYS(LastMessage(), "default category can't be changed");
    EXPECT_FALSE(Get(CCategory::GetDefaultCategoryId()).GetIsHidden());
    EXPECT_TRUE(EdListDoHideWithQuestion(0, &other));
}

TEST_F(CategoryTest, ADeletionThatIsStoppedIsNoSuccess) {
    const int tools = AddCategory("Tools"), saws = AddCategory("Saws", tools);
    struct : Person {
        std::function<void()> meanwhile;
        std::size_t Show(const ScreenMessage& message) override {
            // The item is filed while the question is on the screen, after the first look at what
            // speaks against the deletion. The function is emptied before it runs, so it runs
            // once, even if it causes a message itself.
            if (meanwhile) std::exchange(meanwhile, nullptr)();
            return Person::Show(message);
        }
    } slow;
    slow.meanwhile = [&] { File("Jigsaw", saws); };
    // Delete gives its click to the person of the fixture, but slow is the one who is asked here
    // and needs a click too.
    slow.clicks = {"&Yes"};
    Delete(tools);
    EXPECT_SAYS(slow.messages.back().text, "\"Saws\" can't be deleted");
    EXPECT_EQ(Names(list), "Tools Saws Uncategorized");
    EXPECT_EQ(TakeEvents(), "");
}

// The switch is read once, so this needs a process of its own.
TEST_F(CategoryTest, PriceRulesKeepNoCategoryWhileTheirSwitchIsOff) {
    // In this style the child process starts the program afresh instead of only forking, so it
    // doesn't inherit a switch that an earlier test has read.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto run = [&] {
        const Setting settings("XDG_CONFIG_HOME", folder / "settings");
        std::filesystem::create_directories(FileSystem::GetSettingsFolder());
        // The temporary stream is closed at the end of the statement, so the settings are on disk
        // before a price rule is touched.
        std::ofstream(FileSystem::GetSettingsFolder() + "/settings.toml")
            << "[InventoryEnhancements]\nAdvPricingCategory = \"0\"\n";
        const int tools = AddCategory("Tools"), rule = AddRuleFor(tools);
        Delete(tools);
        // Only what the reopening itself says may count in the check below.
        person.messages.clear();
        Reopen();
        // The condition doesn't come to hold for other items.
        const bool isSound = Get(tools).IsGone() && LastMessage().empty() &&
                             CPriceRule(rule, featurePlain).GetEntityId(0, 0) == tools;
        // _Exit runs no destructors, so the folder has to be removed by hand. The test sees
        // nothing but the exit code, which is why all conditions go into isSound.
        std::filesystem::remove_all(folder / "");
        std::_Exit(isSound ? 0 : 1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "");
}

TEST_F(CategoryTest, TheDefaultOneIsUsedByItemsWithoutACategory) {
    AddItem("Old");
    AddCategory("Tools");
    const CItem old(EdListStringToItem(GetItemListPtr(), "Old", 0, searchExact), featurePlain);
    CCategory usual(CCategory::GetDefaultCategoryId(), featurePlain);
    ASSERT_TRUE(old.GetCategory() == usual);
    EXPECT_TRUE(usual.InUse(true));
}

TEST_F(CategoryTest, APurgeKeepsTheDefaultCategoryAndTheParentsOfThoseInUse) {
    const int tools = AddCategory("Tools");
    File("Jigsaw", AddCategory("Saws", tools));
    AddCategory("Drills", tools);
    AddCategory("Oil", AddCategory("Paint"));
    AddRuleFor(AddCategory("Nails"));
    EXPECT_TRUE(EdListPurge({EL_CATEGORY})) << LastMessage();
    // Saws has an item, Tools is its parent, and Nails has a price rule. Drills has nothing, and
    // Paint goes because Oil below it goes too.
    EXPECT_EQ(Names(list), "Nails Tools Saws Uncategorized");
}

TEST_F(CategoryTest, TheMoveDialogAnswersTheChoiceAndWritesNothing) {
    using Move = CategoryMoveFormDialog;
    const int tools = AddCategory("Tools"), paint = AddCategory("Paint");
    const CItem item = File("Brush", tools);
    Move dialog(item);
    // ShowDialog returns only after the form is closed, so what the person does in it has to be
    // set beforehand.
    person.use = [&](FormWinTag& form) {
        EXPECT_TRUE(Move::IsWindowAlreadyShowing());
        EXPECT_EQ(form.Find(Move::descriptionLabel)->caption, "All Tools");
        form.Click(buttonCancel);
    };
    EXPECT_EQ(dialog.ShowDialog(), buttonCancel);
    EXPECT_FALSE(dialog.IsFormDataSaved());
    EXPECT_EQ(dialog.GetCategory().GetRecNum(), tools);

    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.Enter(Move::categoryField, "Paint"), Result::ok);
        EXPECT_EQ(form.Find(Move::descriptionLabel)->caption, "All Paint");
        form.Click(Move::saveButton);
    };
    EXPECT_EQ(dialog.ShowDialog(), Move::saveButton);
    EXPECT_TRUE(dialog.IsFormDataSaved());
    EXPECT_FALSE(Move::IsWindowAlreadyShowing());
    EXPECT_EQ(dialog.GetCategory().GetRecNum(), paint);
    // The dialog only answers the choice; the stored item is still filed under Tools.
    EXPECT_EQ(Stored(item).GetCategory().GetRecNum(), tools);
    dialog.TrackUserAction("");
    EXPECT_SAYS(TakeEvents(), "AccessPoint=MOVE_CATEGORY,PARAMS=,IsAdmin=true");

    // The person would still choose Paint and save, so an answer of 0 means that no form was
    // shown.
    Prefer([](PrefsTag& prefs) { prefs.SetDisableCategoriesFeature(true); });
    EXPECT_EQ(dialog.ShowDialog(), 0);
}

}  // namespace
