#pragma once

#include "money.h"
#include "numbers.h"
#include "textsplitter.h"

#include <QString>

/// How much the user may pick. A highest limit of 0 under a higher lowest one stands for no upper limit; any other
/// lowest limit above the highest contradicts itself, and then everything is accepted.
template<class Amount>
struct PickLimits
{
    Amount least{};
    Amount most{};

    bool accepts(Amount amount) const
    {
        if (least <= most)
            return least <= amount && amount <= most;
        return most != Amount() || amount >= least;
    }

    /// "atleast 2, upto 5", "exactly 3" or "3". What isn't named stays as it is.
    void read(QStringView options);

    /// "Want: 2 to 5". \a exactly stands before a single amount.
    QString wanted(const QString &exactly = {}) const;
};

inline QString shownAmount(int amount) { return QString::number(amount); }
inline QString shownAmount(Money amount) { return regionalText(amount.toDouble()); }

inline void readAmount(QStringView text, int &amount) { amount = toInt(leadingNumber(text)); }
inline void readAmount(QStringView text, Money &amount) { amount = Money::fromLeadingNumber(text); }

template<class Amount>
void PickLimits<Amount>::read(QStringView options)
{
    for (const QString &option : ParseToArray(options, u",", Nesting::None)) {
        const QStringList words = ParseToArray(option, u" ", Nesting::None);
        const QString word = words.size() > 1 ? words[0].toLower() : u"exactly"_qs;
        const QString &number = words.size() > 1 ? words[1] : words[0];
        if (word == u"exactly" || word == u"atleast")
            readAmount(number, least);
        if (word == u"exactly" || word == u"upto")
            readAmount(number, most);
    }
}

template<class Amount>
QString PickLimits<Amount>::wanted(const QString &exactly) const
{
    if (least == most)
        return u"Want: "_qs + exactly + shownAmount(most);
    if (least < most)
        return u"Want: "_qs + shownAmount(least) + u" to "_qs + shownAmount(most);
    return most == Amount() ? u"Want: at least "_qs + shownAmount(least) : u"dunno"_qs;
}

/// What a dialog says about one of its limits.
struct PickStatus
{
    QString have; ///< "Have: 2"
    QString want; ///< "Want: 3"
    bool isMet = true; ///< shown in red if not
    bool isShown = true;
};
