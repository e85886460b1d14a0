#pragma once

#include <QWidget>

class QLineEdit;
class clsBody;

/// The body picture of the sheets, with a box for each location that has its place on it. The values in the boxes can be
/// changed there.
class BodyView : public QWidget
{
    Q_OBJECT

public:
    explicit BodyView(QWidget *parent = nullptr);

    /// The body must outlive the view, or be replaced here.
    void showBody(clsBody &body);
    /// Writes the values of the same locations anew.
    void refresh();
    /// Puts the cursor into the box of a location, if it has one.
    void goTo(const QString &location);
    /// Stores what is being typed.
    void commit();
    /// Gives it to another body of the same locations: the user goes on typing.
    void copyTyped(clsBody &body) const;

    QSize sizeHint() const override;

Q_SIGNALS:
    void edited();
    void entered(const QString &location);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Marker
    {
        QString location;
        QWidget *box;
        QLineEdit *dr;
        QLineEdit *db;
        QList<QWidget *> labels; ///< what stands before the two
    };
    void fit(const Marker &marker) const;
    const Marker *markerAt(QPoint place) const;
    static bool copyTyped(clsBody &body, const Marker &marker, const QLineEdit &value);
    void store(const Marker &marker, QLineEdit *changed);
    void place();
    double scale() const;

    clsBody *m_body = nullptr;
    QList<Marker> m_markers;
};
