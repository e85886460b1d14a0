#pragma once

class QAbstractScrollArea;
class QWheelEvent;

/// With Ctrl the wheel scrolls sideways. Returns false when the event is to go its usual way.
bool scrollSideways(QAbstractScrollArea &area, QWheelEvent &event);
