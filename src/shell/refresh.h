#pragma once

#include "itemtypes.h"

#include <QObject>
#include <QPointer>

#include <array>

class KIVCharacter;
class OpenCharacters;

/// Hears what the core changes, and has it shown once, when the event handler has returned. No window asks another one
/// to show something anew: it changes the core, or calls one of the functions here.
class Refresh : public QObject
{
    Q_OBJECT

public:
    explicit Refresh(OpenCharacters &characters);

    /// What windows have to show anew.
    struct Due
    {
        std::array<bool, ItemTypes::Count> lists{}; ///< traits of these types changed
        bool everything = false; ///< another character, library or option: columns, sorting and categories too
        bool page = false;       ///< the Quick View

        bool any() const;
        bool list(int type) const { return everything || lists[size_t(type)]; }
    };

    /// Something else than a trait changed: campaign, body, load-out.
    void page();
    /// Another character, library or option.
    void everything();
    /// Sums the totals and has everything shown that is due. Runs by itself after each event; whoever needs the new
    /// state on the screen at once calls it.
    void now();

    /// While one lives, nothing is shown: for loading several characters, or a trait that is half made.
    class Hold
    {
    public:
        explicit Hold(Refresh &refresh) : m_refresh(refresh) { ++refresh.m_holds; }
        ~Hold()
        {
            if (--m_refresh.m_holds == 0 && m_refresh.m_due.any())
                m_refresh.queue();
        }
        Q_DISABLE_COPY_MOVE(Hold)

    private:
        Refresh &m_refresh;
    };
    /// Whether characters may be half loaded, or changed by a sheet that is drawing the page.
    bool isUnsettled() const { return m_holds > 0 || m_drawing > 0; }

    /// While one lives, changes of traits and values aren't news for the page: it is being drawn, and its script made
    /// them.
    class DrawingPage
    {
    public:
        explicit DrawingPage(Refresh &refresh) : m_refresh(refresh) { ++refresh.m_drawing; }
        ~DrawingPage() { --m_refresh.m_drawing; }
        Q_DISABLE_COPY_MOVE(DrawingPage)

    private:
        Refresh &m_refresh;
    };

Q_SIGNALS:
    void due(const Refresh::Due &due);

private:
    void hear(KIVCharacter *character);
    void mark(int type);
    void queue();

    OpenCharacters &m_characters;
    QPointer<KIVCharacter> m_heard;
    Due m_due;
    bool m_isQueued = false;
    int m_holds = 0;
    int m_drawing = 0;
};
