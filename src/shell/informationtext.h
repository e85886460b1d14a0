#pragma once

#include <QObject>
#include <QString>

/// What the program tells about the traits that were selected last. Whatever lists traits writes it; the View Info window
/// and the pane in the main window show it.
class InformationText : public QObject
{
    Q_OBJECT

public:
    const QString &text() const { return m_text; }
    /// Rich text (RTF).
    void setText(const QString &text)
    {
        m_text = text;
        Q_EMIT changed(text);
    }

Q_SIGNALS:
    void changed(const QString &text);

private:
    QString m_text;
};
