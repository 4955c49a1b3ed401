// The column that windows of lists get when the company uses several currencies.
#pragma once

class EdListWindow;

// For a window that opens. It adds the column once for each user, who may take it away for good;
// `wasAdded` is the message that remembers that.
void ShowCurrencyColumn(EdListWindow* window, short field, int wasAdded);
