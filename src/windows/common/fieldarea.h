#pragma once

#include <QScrollArea>

/// Fields that scroll together. The one that the keys go to comes into sight, wherever they come from.
class FieldArea : public QScrollArea
{
public:
    explicit FieldArea(QWidget *fields = nullptr);
};
