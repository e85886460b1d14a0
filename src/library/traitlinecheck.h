#pragma once

#include <QStringView>

class LineLog;

/// Tells what a trait line says that its trait won't have. Mostly a comma is missing, or there is one too many at the end of
/// a line, which then joins the next one. For a line of modifiers the type is ItemTypes::None.
void checkTraitLine(int itemType, QStringView line, LineLog &log);
