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
///
/// References stand apart from whole formulas: "SK:Broadsword (Main)" means a trait as the one and is arithmetic as the
/// other.
class clsTokenCollection
{
public:
    /// Keeps what is there when the text is known already.
    void Add(QStringView formula, double value);
    void AddReference(QStringView reference, double value, int sourceKey) { add(m_references, reference, {value, sourceKey}); }
    const clsToken *Item(QStringView formula) const { return find(m_formulas, formula); }
    const clsToken *Reference(QStringView reference) const { return find(m_references, reference); }
    int Count() const { return int(m_formulas.size() + m_references.size()); }
    void Clear();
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

    using Tokens = std::unordered_map<QString, clsToken, Hash, Equal>;
    static void add(Tokens &tokens, QStringView text, const clsToken &token) { tokens.try_emplace(text.toString(), token); }
    static const clsToken *find(const Tokens &tokens, QStringView text);

    Tokens m_formulas;
    Tokens m_references;
};
