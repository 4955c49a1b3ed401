// While the engine's notifications are off, nobody hears of the elements that are written.
#pragma once

bool EdListNotificationIsEnabled();
void EdListDisableNotification();
void EdListEnableNotification();
