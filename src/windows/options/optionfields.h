#pragma once

#include <QVariant>
#include <QWidget>

#include <functional>
#include <vector>

class QFormLayout;

enum class OptionKind {
    Switch,
    Exclusive, ///< a switch that turns off the others of its kind on the page
    Bar,       ///< the place of a bar of the main window; a hidden one remembers it as a negative number
    Order,     ///< 1 ascending, -1 descending, 0 none
    Number,
    Text,
};

struct FieldLook
{
    OptionKind kind = OptionKind::Switch;
    QString name; ///< the field's object name
    QString text; ///< of the switch, or before the field
    int least = 0;
    int most = 0;
};

/// Fields that show values of one record. The values change only when the fields are stored.
class OptionFields
{
public:
    template<class T>
    QWidget *add(QFormLayout &form, const FieldLook &look, T &value)
    {
        return add(
            form, look, [&value] { return QVariant(value); }, [&value](const QVariant &typed) { value = typed.value<T>(); });
    }

    void show();
    /// Shows only what changed since, such as options that a data set brought along. What the user typed elsewhere stays.
    void showChanged();
    void store();

private:
    struct Field
    {
        std::function<QVariant()> value;
        std::function<void(const QVariant &)> setValue;
        std::function<void(const QVariant &)> show;
        std::function<QVariant(const QVariant &shown)> typed;
        QVariant shown{};
    };
    QWidget *add(QFormLayout &form, const FieldLook &look, std::function<QVariant()> value,
                 std::function<void(const QVariant &)> setValue);

    std::vector<Field> m_fields;
};

void addHeading(QFormLayout &form, const QString &text);
void addNote(QFormLayout &form, const QString &text);
