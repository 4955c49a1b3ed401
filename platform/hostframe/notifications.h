// What the application tells its libraries about its own life, in the order in which it happens.
// Subscribe with CNotify<...> (platform/toolbench/notify.h).
#pragma once

// The application has started its modules; they add their commands to the command map.
struct CNotifyInitMod {};

// A company file is about to be put in order for use: its data can be read, but what changes now
// is not the user's doing.
struct CNotifyDataSystemInit {};
// The company file is open.
struct CNotifyDataOpenSystem {
    // It is closed and opened once more before anybody works with it.
    bool OpenAgainSoon() const { return m_opensAgainSoon; }

    bool m_opensAgainSoon = false;
};
// Everything that belongs to opening is done.
struct CNotifyOpenSystemFinish {};

// The application has changed preferences of these kinds (NotifyPrefChanged).
inline constexpr int companyPrefsChanged = 1, inventoryPrefsChanged = 4;

// The company file is about to be closed, and all that people have entered is in it.
struct CNotifySystemClosingDataSaved {};
// The company file is closed; its data can't be reached any more.
struct CNotifyDataSystemClosed {};
