// What it costs that each change of an account is recorded for the review.
#pragma once

#include <string>

void MeasureListReview(const std::string& folder);
