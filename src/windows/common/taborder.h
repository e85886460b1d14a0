#pragma once

class QWidget;

/// Lets Tab go through the controls in the order in which the window's layouts, splitters and tabs show them.
void setTabOrderAsLaidOut(QWidget &window);
