#pragma once

#include <QList>
#include <QStatusBar>

class KIVCharacter;
class QLabel;

/// The points of the current character by list. Red where the campaign's limits are broken.
class PointsBar : public QStatusBar
{
public:
    explicit PointsBar(QWidget *parent = nullptr);

    /// Null when none is open.
    void showPoints(const KIVCharacter *character);
    /// Says what is going on, until the points are shown anew.
    void showText(const QString &text);
    /// 0 is idle, 1 to 5 are the pictures of work.
    void showBusyPicture(int frame);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void fitPoints();

    QLabel *m_busy;
    QList<QLabel *> m_points;
    QLabel *m_text;
    QString m_notice; ///< stands there while no work does
};
