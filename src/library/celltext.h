#pragma once

#include "listlayouts.h"

class clsSystemItem;

/// What a column of the library's lists shows for an item.
QString BuildSystemItemDisplay(const clsSystemItem &item, const ListColumn &column, int list);

/// All cells, joined by tabs. The tab in front leaves the first column free for the item's picture.
QString displayRow(const clsSystemItem &item, QStringView fields);
