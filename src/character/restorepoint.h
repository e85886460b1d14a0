#pragma once

#include <QtGlobal>

#include <memory>

class KIVCharacter;

/// A character as it is now, to come back to when the user cancels an edit or a change fails halfway:
///
///     const RestorePoint before(character);
///     if (!editor())
///         before.restore();
///
/// All of it comes back as it was, what other traits made of the edit included, so nothing is calculated again.
/// Traits and modifiers stay the same objects; those that came since end, and those that were removed return.
///
/// Restore points may lie within each other. None may outlive its character.
class RestorePoint
{
public:
    explicit RestorePoint(KIVCharacter &character);
    ~RestorePoint();
    Q_DISABLE_COPY_MOVE(RestorePoint)

    void restore() const;

private:
    struct State;

    KIVCharacter &m_character;
    std::unique_ptr<const State> m_state;
};
