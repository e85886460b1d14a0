#pragma once

/// Gives boxes to tick an edge that shows in dark colours too. Fusion, the style where the desktop brings none, draws all edges
/// darker than the window. Light colours stay as they are.
void showBoxesInDarkColours();
/// Where the theme has no colour for the hints in empty fields, Qt takes black.
void showPlaceholdersInDarkColours();
