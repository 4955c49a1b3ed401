// Vehicles: the trips that name them, merging, and the form that edits the record itself.
#include "lists/small/el_cvehicle.h"
#include "platform/commandhub/command.h"
#include "platform/extrapack/trip_query.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"
#include "tests/lists/lists.h"

// Checks vehicles as records, in their list and in their edit form, together with the trips that
// refer to them by record number. AddTrip writes such a trip straight into the database, which is
// what makes a vehicle count as used when it is deleted or merged. Where a question is expected,
// the answer is put into person.clicks before the call that asks it. The fixture has the list fill
// in its help information before each test.
class VehicleTest : public ListTest {
  protected:
    VehicleTest() { GetVehicleListPtr()->Send(ELMSG_FILL_HELP_INFO); }

    // The row holds nothing but the vehicle's number, so the vehicle has to be saved first.
    void AddTrip(int vehicle) {
        const std::string sql = "INSERT INTO mileage_trips (vehicle_id) VALUES (";
        EXPECT_TRUE(Db().Execute(sql + std::to_string(vehicle) + ")").Succeeded());
    }
};

TEST_F(VehicleTest, DescribesAVehicle) {
    // The order matters: the description of 256 characters is accepted first, and the refused one
    // of 257 must leave it in place, as the stored record shows.
    const struct {
        std::size_t length;
        ResultCode result;
    } cases[] = {{256, Result::ok}, {257, static_cast<ResultCode>(0x80040501)}};
    CVehicle van(Add<CVehicle>(std::string(40, 'v').c_str()), featurePlain);
    for (const auto& c : cases) {
        EXPECT_EQ(van.SetDesc(std::string(c.length, 'd').c_str(), CBFunctor0()), c.result);
    }
    ASSERT_EQ(van.Save(), Result::ok);
    Reopen();
    const CVehicle stored(van.GetRecNum(), featurePlain);
    // The name is cut to 31 of its 40 characters without an error, unlike the description, which
    // is refused when too long.
    EXPECT_EQ(stored.GetName(), std::string(31, 'v'));
    EXPECT_EQ(stored.GetDesc(), std::string(256, 'd'));
}

TEST_F(VehicleTest, IsEditedInItsRecord) {
    FormWinTag* form = EdListDoEdit(GetVehicleListPtr(), 0, 0);
    ASSERT_TRUE(form);
    // True means that the form is still open; the focus goes to the field that needs correcting.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(LastMessage(), "Enter a name.");
    EXPECT_EQ(form->focus, 3901);
    EXPECT_EQ(form->Enter(3901, "  Van"), Result::ok);
    EXPECT_EQ(form->Enter(3902, "white"), Result::ok);
    EXPECT_FALSE(form->Click(buttonOK));

    EdListWindow window(GetVehicleListPtr(), 0, nullptr);
    ASSERT_EQ(window.GetRecords().size(), 1u);
    window.m_selected = window.GetRecords()[0];
    // The blanks before the name were dropped on the way to the record.
    EXPECT_EQ(window.GetCell(window.m_selected, window.m_columns[1]), "Van");
    EXPECT_EQ(window.GetCell(window.m_selected, window.m_columns[2]), "white");
    ASSERT_TRUE(window.DoCommand(menuEdit));
    form = FormWinGetOpen().back();
    ASSERT_TRUE(window.DoCommand(menuMakeInactive));
    // The command goes to the list window, yet the form that is open on the same record shows the
    // new state.
    EXPECT_EQ(std::get<std::int64_t>(form->Find(3903)->value), 1);
    EXPECT_FALSE(form->Click(buttonCancel));
}

TEST_F(VehicleTest, WarnsOnceAndOnlyInAForm) {
    Add<CVehicle>("Van");
    FormWinTag* form = EdListDoEdit(GetVehicleListPtr(), 0, 0);
    CAbstractEdListElement& edited = *EdListGetFormElement(form);
    const struct {
        const char* name;
        ResultCode result;
        const char* warning;
    } cases[] = {{" ", ListResult::nameEmpty, "Enter a name"},
                 {"van", ListResult::nameExists, "already in use"}};
    for (const auto& c : cases) {
        // The result of Enter is ignored, since it is the later validation that judges the name.
        // The focus then moves away so that its return can be seen.
        form->Enter(VehicleForm::nameField, c.name);
        FormWinSelectObj(form, VehicleForm::descriptionField, 0);
        person.messages.clear();
        EXPECT_EQ(edited.Validate(nullptr, nullptr), c.result);
        // Without a form, validation gives only the code and says nothing.
        EXPECT_EQ(LastMessage(), "");
        EXPECT_EQ(edited.Validate(form, nullptr), c.result);
        // This has to come before LastMessage, which lets a waiting warning appear.
        EXPECT_TRUE(person.messages.empty()) << "not before the operation is over";
        EXPECT_NE(LastMessage().find(c.warning), std::string::npos);
        EXPECT_EQ(form->focus, VehicleForm::nameField);

        person.messages.clear();
        EXPECT_TRUE(form->Click(buttonOK));
        WhatWasSaid();
        // The click validates again and gives one warning, not one for each check on the way.
        EXPECT_EQ(person.messages.size(), 1u);
        EdListHandleReturn(c.result, &edited, form);
        EXPECT_EQ(person.messages.size(), 2u) << "with no warning to come, the engine speaks";
    }
}

TEST_F(VehicleTest, ItsRecordKeepsItsTransactionCount) {
    VehicleType van(featurePlain), copy(featurePlain);
    std::strcpy(van.description, "white");
    van.transactionCount = 3;
    EXPECT_FALSE(copy == van);
    copy = van;
    EXPECT_TRUE(copy == van);
    // Neither assignment nor comparison includes the count: the records are equal although one has
    // 3 and the other 0.
    EXPECT_EQ(copy.transactionCount, 0);
    van.Clear();
    EXPECT_EQ(std::count(van.FirstChar(), van.LastChar(), 0), 304);
    // Clear zeroes the contents but leaves the count alone.
    EXPECT_EQ(van.transactionCount, 3);
}

TEST_F(VehicleTest, StaysWhileTripsNameIt) {
    CVehicle van(Add<CVehicle>("Van"), featurePlain);
    AddTrip(van.GetRecNum());
    // The question offers this instead of deleting, so EdListDoDelete returns false and the
    // vehicle is kept as inactive.
    person.clicks = {"Make &Inactive"};
    EXPECT_FALSE(EdListDoDelete(GetVehicleListPtr(), 0, &van, true, deleteNow));
    EXPECT_TRUE(van.GetIsHidden());
    EXPECT_FALSE(van.DeleteElement());
}

TEST_F(VehicleTest, MergesWithTheOneWhoseNameItGets) {
    const int van = Add<CVehicle>("Van"), truck = Add<CVehicle>("Truck");
    AddTrip(van);
    CVehicle renamed(van, featurePlain);
    renamed.SetName("Truck", CBFunctor0());

    // Trips that can't be moved keep their vehicle.
    ASSERT_TRUE(Db().Execute("CREATE TRIGGER stuck BEFORE UPDATE ON mileage_trips"
                             " BEGIN SELECT RAISE(ABORT, 'stuck'); END")
                    .Succeeded());
    person.clicks = {"&Yes"};
    // Saving under a name that is taken asks whether to merge. The trigger makes moving the trip
    // fail, and then the merge as a whole must fail: both vehicles remain and the trip still names
    // Van.
    EXPECT_TRUE(Result::Failed(renamed.Save()));
    EXPECT_EQ(Names(GetVehicleListPtr()), "Truck Van");
    EXPECT_TRUE(CTripQuery::IsInUse(CVehicle(van, featurePlain)));

    ASSERT_TRUE(Db().Execute("DROP TRIGGER stuck").Succeeded());
    person.clicks = {"&Yes"};
    // The element still has the new name, so the same save is simply tried again. It asks again,
    // which is why the answer was given anew.
    EXPECT_EQ(renamed.Save(), Result::ok);
    EXPECT_EQ(Names(GetVehicleListPtr()), "Truck");
    // The trip was added for Van and now counts for Truck.
    EXPECT_TRUE(CTripQuery::IsInUse(CVehicle(truck, featurePlain)));
}

TEST_F(VehicleTest, HandsTheSelectedOneToTheMileageCommand) {
    constexpr int enterMileage = 1867;
    struct Mileage : OVCommand {
        explicit Mileage(int& called) : OVCommand("ovw:vehicle_mileage", "", ""), vehicle(called) {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            CVehicle named(featurePlain);
            // Stores the record number it was given, or 0 if no vehicle came with the call.
            vehicle = arguments.GetEdListElem("Vehicle", named) ? named.GetRecNum() : 0;
            return Result::ok;
        }
        int& vehicle;
    };
    // Static because the command keeps a reference to it and may stay registered after the test is
    // over.
    static int vehicle;
    const int van = Add<CVehicle>("Van");
    EdListWindow window(GetVehicleListPtr(), 0, nullptr);
    window.m_selected = van;
    EXPECT_FALSE(window.DoCommand(enterMileage)) << "the application has no such command yet";
    OVCommands.Add(new Mileage(vehicle));
    EXPECT_TRUE(window.DoCommand(enterMileage));
    EXPECT_EQ(vehicle, van);
    window.m_selected = 0;
    EXPECT_TRUE(window.DoCommand(enterMileage));
    // The command still runs with nothing selected; the earlier number giving way to 0 shows that
    // it was called without a vehicle.
    EXPECT_EQ(vehicle, 0);
}
