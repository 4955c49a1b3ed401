// The application's guide to hiring, leaves and terminations.
#pragma once

class FormWinTag;

// False when the application hasn't opened it.
unsigned char LaunchHireGuide(short = 0);

enum HRGuideTopic : short { terminationTopic = 9, leaveTopic = 10 };
void OpenHRGuideTopic(HRGuideTopic topic, FormWinTag* = nullptr);
