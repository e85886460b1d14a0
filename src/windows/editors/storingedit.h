#pragma once

#include <QLineEdit>

#include <functional>

class QLabel;

/// A text box that stores what the user typed when it is left, with Enter too. A refused text stays to be corrected, with what
/// is wrong below it.
class StoringEdit : public QWidget
{
    Q_OBJECT

public:
    /// Takes the text, or returns what is wrong with it.
    using Store = std::function<QString(const QString &text)>;

    StoringEdit(const QString &name, Store store, QWidget *parent = nullptr);
    ~StoringEdit() override;

    QLineEdit &box() const { return *m_box; }
    /// Leaves a text alone that is being typed.
    void showText(const QString &text);
    /// Stores what was typed, if anything. False when it was refused: the cursor is there then.
    bool commit();

Q_SIGNALS:
    void stored();

private:
    bool store();

    Store m_store;
    QLineEdit *m_box;
    QLabel *m_problem;
    bool m_isStoring = false;
};
