// A company file whose form templates are made, found and chosen in their list.
#pragma once

#include "lists/small/el_style.h"
#include "platform/eventtally/functions.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/rollbook/list_window.h"
#include "tests/lists/lists.h"

// Gives tests of the template list their shared steps: make and save a template, find one by name,
// read back its layout, and run a list command on it. Make returns the record number that Choose
// can take as the selected row, and Find returns the element that ReadLayout needs. Tracker stands
// apart from these and gathers the text of usage events for as long as it exists.
class TemplateTest : public ListTest {
  protected:
    static int Make(const char* name, OvEnumerations::CustomFormType form) {
        CCustomStyle style(0, featurePlain);
        style.SetStyleView(form);
        const std::unique_ptr<CFormStyle> layout(StyleNew(form, style, featurePlain));
        layout->SetUpNew(name, false, false);
        EXPECT_EQ(layout->Save(), Result::ok);
        return layout->GetSpecifiedStyle().GetRecNum();
    }
    static CCustomStyle Find(const char* name) {
        CCustomStyle style(featurePlain);
        style.StringToItem(name, searchExact, 0);
        return style;
    }
    static FormLayout ReadLayout(const CCustomStyle& style) {
        const std::unique_ptr<CFormStyle> layout(
            StyleNew(style.GetStyleView(), style, featurePlain));
        EXPECT_TRUE(layout->ReadLayout());
        return layout->GetLayout();
    }
    static EdListWindow* OpenList() {
        return EdListPopup(GetCustomStyleListPtr(), 0).CreateEdListPopup(0, nullptr);
    }
    // Runs a command of the list's menu for a template.
    static bool Choose(int command, int recNum = 0) {
        EdListWindow* window = OpenList();
        window->m_selected = recNum;
        return window->DoCommand(command);
    }
};

// Notes the usage events.
struct Tracker : TrackingServiceInterface {
    // The tracker registers itself, and its destructor sets the service to null instead of putting
    // back an earlier one, so the lives of two trackers must not overlap.
    Tracker() { SetTrackingService(this); }
    ~Tracker() { SetTrackingService(nullptr); }
    bool IsEventEnabled(int) override { return true; }
    // The texts are joined in order of arrival, one to a line; the numbers that come with them are
    // dropped.
    void LogEvent(int, const char* text, int) override { events += std::string(text) + "\n"; }
    unsigned long GetTrackingId() override { return 0; }
    std::string events;
};
