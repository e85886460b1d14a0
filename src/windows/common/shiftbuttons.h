#pragma once

#include "shifting.h"

#include <QString>

#include <functional>

class QVBoxLayout;

/// Two buttons, one above the other, that move the selected entries of a list. \a tip says so, with %1 for the direction.
QVBoxLayout *shiftButtons(const QString &tip, const std::function<void(Shift)> &shift);
