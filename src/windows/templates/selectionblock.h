#pragma once

#include "templaterecord.h"

#include <QGroupBox>

class EntryBlock;
class QComboBox;
class QLineEdit;
class QSpinBox;

/// One selection that the template offers to the user.
class SelectionBlock : public QGroupBox
{
    Q_OBJECT

public:
    explicit SelectionBlock(const SelectionRecord &selection, QWidget *parent = nullptr);

    SelectionRecord record() const;
    EntryBlock &traits() const { return *m_rows; }

Q_SIGNALS:
    void edited();
    void deleteMe();

private:
    struct Limit
    {
        QComboBox *qualifier;
        QSpinBox *value;
    };
    Limit makeLimit(const PickLimit &limit, const QString &name);

    QLineEdit *m_text;
    QList<Limit> m_limits; ///< two for points, two for traits
    EntryBlock *m_rows;
};
