#pragma once

#include "answerdialog.h"

#include <QListWidget>

class KIVCharacter;
class CheckList;
class DialogPrompts;
class QComboBox;
class QPushButton;
class clsItem;

/// The loads. Gear that is dropped on one joins it.
class LoadList : public QListWidget
{
    Q_OBJECT

public:
    using QListWidget::QListWidget;

Q_SIGNALS:
    void gearDropped(const QString &load);

protected:
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
};

/// What the character carries where. Works on the living traits; whoever opens the window takes a cancelled edit back.
class LoadoutDialog : public AnswerDialog
{
public:
    LoadoutDialog(KIVCharacter &character, DialogPrompts &prompts, QWidget *parent);

protected:
    bool takeOver() override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void layOut();
    void fillLoads();
    void showGear();
    void showWeights();
    void choose(int row);
    void chooseCarried(int row);
    void turn(int row);
    void turnAll(bool isIn);
    void dropOn(const QString &load);
    void create();
    void remove();
    void startDrag();

    KIVCharacter &m_character;
    DialogPrompts &m_prompts;
    QList<clsItem *> m_gear;
    QStringList m_loads; ///< "" first, for what belongs to none
    QString m_selected;
    LoadList *m_loadList;
    CheckList *m_list;
    QComboBox *m_carried;
    QPushButton *m_checkAll = nullptr;
    QPushButton *m_clearAll = nullptr;
    QLabel *m_weight;
    QLabel *m_level;
    QLabel *m_carriedWeight;
    QLabel *m_carriedLevel;
    QPoint m_pressed;
};
