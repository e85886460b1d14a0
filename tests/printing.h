#pragma once

#include <QByteArray>
#include <QString>

#include <ostream>

// Every test sees these, so that a failure shows texts as texts.

inline void PrintTo(QStringView text, std::ostream *out) { *out << '"' << text.toUtf8().constData() << '"'; }
inline void PrintTo(const QString &text, std::ostream *out) { PrintTo(QStringView(text), out); }
inline void PrintTo(const QByteArray &bytes, std::ostream *out) { *out << '"' << bytes.constData() << '"'; }
