// An accountant can work in a copy of the company file, in which only some changes are allowed.
#pragma once

bool IsReviewCopy();
// For the application, when it has opened such a copy. It holds until the file is closed.
void SetReviewCopy(bool is);
