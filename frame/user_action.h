// Tells the usage tracking what a person has done, and where.
#pragma once

#include <string>

// Parts that are empty are left out.
void LogUserActionTrackingEvent(int id, const std::string& event, const std::string& action,
                                const std::string& accessPoint, const std::string& parameters);
