#pragma once

#include <QString>
#include <QStringView>

#include <unordered_map>

class SolverItem;

/// One solved formula or reference.
struct clsToken
{
    double Value = 0;
    int sourceKey = 0; ///< the trait whose tag gave the value; 0 when it was computed
};

/// The results that a character remembers, under the untrimmed texts in any letter case. A text has one value
/// for all traits of the character; formulas that depend on the trait never get here.
class clsTokenCollection
{
public:
    /// Keeps what is there when the text is known already.
    void Add(QStringView text, double value, int sourceKey);
    const clsToken *Item(QStringView text) const;
    int Count() const { return int(m_tokens.size()); }
    void Clear() { m_tokens.clear(); }
    /// Forgets everything that may depend on a trait: what came from it, and what mentions its name or
    /// symbol.
    void ClearTokensForItem(const SolverItem &item);

private:
    // Both ignore letter case and take a view, so a look-up copies nothing.
    struct Hash
    {
        using is_transparent = void;
        std::size_t operator()(QStringView text) const;
    };
    struct Equal
    {
        using is_transparent = void;
        bool operator()(QStringView a, QStringView b) const;
    };

    std::unordered_map<QString, clsToken, Hash, Equal> m_tokens;
};
