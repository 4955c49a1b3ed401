// The company's preferences as a person reads and types them.
#pragma once

#include "host/session.h"

// Without an argument shows the everyday ones, with a part of a name those that have it, and with a
// name and a value sets one.
bool Prefer(Session& session, const std::string& argument);

// What it does, in a few words.
std::string AboutPreference(std::string_view name);

// How to set what a refusal names as: the preference "EnhancedPricing". Empty when it names none.
std::string AdviceOnPreferences(const std::string& text);
// Names the preference without which a drop-down doesn't offer this, or a list window has no such
// column; empty where that isn't why.
std::string AdviceOnChoice(const std::string& typed);
std::string AdviceOnColumn(const EdListWindow& window, const std::string& title);
Offers OfferPreferences(Session& session, const std::string& typed);
