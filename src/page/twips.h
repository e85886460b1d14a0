#pragma once

/// Pages, sheets and the kept places of windows are measured in twips, 1440 to the inch. A screen has 96 pixels there,
/// whatever its real density.
constexpr int twipsPerPixel = 15;
constexpr int twipsPerPoint = 20;
constexpr int twipsPerInch = 1440;
