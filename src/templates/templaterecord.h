#pragma once

#include <QList>
#include <QString>

class KIVSystem;
class Prompts;

/// A trait and the value that goes with it: "AD:Luck" and "=1". What they mean is up to the block.
struct TraitAndValue
{
    QString trait;
    QString value;

    bool operator==(const TraitAndValue &) const = default;
};

/// How much the user picks: "at least 2".
struct PickLimit
{
    enum Qualifier { None, AtLeast, Exactly, UpTo };
    int qualifier = None;
    int value = 0;

    bool operator==(const PickLimit &) const = default;
};

/// Traits from which the user picks some when the template is added.
struct SelectionRecord
{
    struct Row
    {
        QString trait;
        QString upto;
        QString downto;

        bool operator==(const Row &) const = default;
    };

    QString Text = QStringLiteral("Please select an appropriate number or value of these traits.");
    PickLimit points[2]{{PickLimit::AtLeast, 1}, {}};
    PickLimit items[2]{{PickLimit::AtLeast, 1}, {}};
    QList<Row> rows;

    bool operator==(const SelectionRecord &) const = default;
};

/// A template as its author puts it together.
struct TemplateRecord
{
    QString name;
    QString nameExt;
    QString categories;
    QString cost = QStringLiteral("0");
    QString displayCost = QStringLiteral("varies");
    QString description;
    QString features;
    QString race;
    bool owns = false;
    bool locks = false;
    bool hides = false;
    QList<TraitAndValue> gives; ///< the trait and its bonus
    /// A trait "OR" joins its neighbours, "OR BLOCK" all that stands before and behind it.
    QList<TraitAndValue> needs;
    QList<TraitAndValue> sets;
    QList<TraitAndValue> adds;
    QList<TraitAndValue> creates;
    QList<SelectionRecord> selections;

    bool operator==(const TemplateRecord &) const = default;

    /// What keeps it from being saved, in words for its author; empty when nothing does.
    QString problem() const;
    /// What it says, but its author hardly means: a selection whose traits can't be picked. Empty when there is nothing.
    QString doubt(const KIVSystem &library) const;
    /// The entry of a data file.
    QString text() const;
    bool save(const QString &path, Prompts &prompts) const;
};

/// "(a | b), c": what the needs say. "No prerequisites" when there are none.
QString needsText(const QList<TraitAndValue> &needs);
