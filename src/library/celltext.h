#pragma once

#include "listlayouts.h"
#include "money.h"

class clsSystemItem;

/// What a column of the library's lists shows for an item.
QString BuildSystemItemDisplay(const clsSystemItem &item, const ListColumn &column, int list);

/// A cost as it is shown: "5/10/15/+" when levels go on beyond those written out.
QString CostProgressionText(const QString &cost, Money upto);

/// All cells, joined by tabs. The tab in front leaves the first column free for the item's picture.
QString displayRow(const clsSystemItem &item, const QList<ListColumn> &columns);
