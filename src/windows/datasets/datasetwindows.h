#pragma once

struct Desk;

/// Data sets, compliance and resynchronizing.
void installDataSetWindows(Desk &desk);

enum class StartingDataSet {
    HasToBeLoaded, ///< the one that the options name now
    IsLoaded,
    None, ///< the user would rather not start
};
/// At the start of the program, before a data set is loaded: the user may want to choose one, or to look at data files that
/// are new.
StartingDataSet ProcessSelectDataSet(Desk &desk);
