#pragma once

#include <QDateTime>
#include <QImage>
#include <QString>

/// Loads a picture in any format that the FreeImage library reads. A null image, and a reason in \a error,
/// when the file is missing, damaged or larger than anyone needs on a page.
QImage loadPicture(const QString &fileName, QString *error = nullptr);

/// Holds the picture loaded last. Sheets draw the same portrait again and again; the whole program shares
/// one cache.
class PictureCache
{
public:
    static PictureCache &instance();

    /// The picture of a file, loaded when it isn't the one held or has changed since. A picture that can't be
    /// loaded gives a null image and leaves the one held.
    QImage picture(const QString &fileName, QString *error = nullptr);
    /// Empty at first.
    const QString &fileName() const { return m_fileName; }

private:
    QString m_fileName;
    QDateTime m_changed;
    QImage m_image;
};
