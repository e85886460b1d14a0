#pragma once

#include <QString>
#include <QStringList>

#include <random>

/// What users type, at its worst.
class AwkwardTexts
{
public:
    explicit AwkwardTexts(unsigned seed) : m_random(seed) { }

    int upTo(int most) { return std::uniform_int_distribution(0, most)(m_random); }

    QString text(int pieces)
    {
        static const QStringList all{u"Sword"_qs,   u"the Old"_qs,  u"é"_qs,      u"“so”"_qs,      u"12"_qs,   u" "_qs,
                                     u", "_qs,      u","_qs,        u"\""_qs,     u"\"\""_qs,      u"("_qs,    u")"_qs,
                                     u"{"_qs,       u"}"_qs,        u"["_qs,      u"]"_qs,         u" // "_qs, u"//"_qs,
                                     u"/"_qs,       u"%"_qs,        u"%level"_qs, u"#"_qs,         u"*"_qs,    u"_"_qs,
                                     u"|"_qs,       u" | "_qs,      u"\n"_qs,     u"\r\n"_qs,      u"\t"_qs,   u"="_qs,
                                     u" = "_qs,     u" with "_qs,   u" and "_qs,  u" respond "_qs, u":"_qs,    u"AD:"_qs,
                                     u";"_qs,       u"<"_qs,        u">"_qs,      u"'"_qs,         u"&"_qs,    u"+5%"_qs,
                                     u"cost(5)"_qs, u",cat(No)"_qs, u"~P"_qs,     u"\\par "_qs,    u"-"_qs,    u"Version=1"_qs};
        QString text;
        for (int i = 0; i < pieces; ++i)
            text += all[upTo(int(all.size()) - 1)];
        return text;
    }

private:
    std::mt19937 m_random;
};
