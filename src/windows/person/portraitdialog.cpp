#include "portraitdialog.h"

#include "dialogprompts.h"
#include "folders.h"
#include "helpkey.h"
#include "log.h"
#include "picturefile.h"
#include "texts.h"

#include <QCloseEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>

/// A picture as large as fits.
class PictureView : public QWidget
{
public:
    QImage image;

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        if (image.isNull())
            return painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, u"No portrait"_qs);
        const double ratio = devicePixelRatioF();
        if (const QSize room = size() * ratio; room != m_room || image.cacheKey() != m_source) {
            m_room = room;
            m_source = image.cacheKey();
            m_fitting = image.scaled(room, Qt::KeepAspectRatio, Qt::SmoothTransformation);
            m_fitting.setDevicePixelRatio(ratio);
        }
        painter.drawImage(0, 0, m_fitting);
    }

private:
    QImage m_fitting; ///< made once: a photograph takes its time
    QSize m_room;
    qint64 m_source = 0;
};

PortraitDialog::PortraitDialog(const QString &portrait, DialogPrompts &prompts, QWidget *parent)
    : AnswerDialog(u"frmPortrait"_qs, u"Character Portrait"_qs, parent), m_prompts(prompts), m_portrait(portrait),
      m_path(plainLabel({}, u"lblPortrait"_qs)), m_picture(new PictureView)
{
    setHelpPage(*this, u"ref_portraitwindow.html"_qs);
    setNames(*m_picture, u"picPortrait"_qs, u"Portrait"_qs);
    QPushButton *loadButton = pushButton(u"btnLoad"_qs, u"&Load"_qs, this, &PortraitDialog::load);
    loadButton->setToolTip(u"Load a portrait for the character."_qs);
    QPushButton *clear = pushButton(u"btnClear"_qs, u"&None"_qs, this, [this] {
        m_portrait.clear();
        showPicture({});
    });
    clear->setToolTip(u"Clear the portrait for the character."_qs);

    QLabel *hint = plainLabel(u"To print it, choose it in the options of the character sheet."_qs);
    showAsHint(*hint);

    setContent(inColumn({m_path, {m_picture, 1}, hint}), {loadButton, clear});
    setMinimumSize(192, 192);
    resize(sizeForText(*this, 80, 28));
    showPicture(m_portrait);
}

void PortraitDialog::closeEvent(QCloseEvent *event)
{
    done(Accepted);
    event->accept();
}

void PortraitDialog::showPicture(const QString &file)
{
    QString problem;
    m_picture->image = file.isEmpty() ? QImage() : PictureCache::instance().picture(file, &problem);
    if (!file.isEmpty() && m_picture->image.isNull())
        m_path->setText(u"%1 can't be shown: %2"_qs.arg(file, problem));
    else
        m_path->setText(file);
    m_picture->update();
}

void PortraitDialog::load()
{
    const QString chosen = m_prompts.pickFile(
        {.title = u"Load Portrait"_qs,
         .folder = folders().documents,
         .filters = {
             u"Common Image Files (*.jpg *.jpeg *.jpe *.gif *.bmp *.png *.psd *.tif *.tiff *.tga *.jp2 *.jpx *.webp *.svg)"_qs,
             u"All Files (*)"_qs}});
    const QString file = trimBlanks(chosen).toString();
    if (file.isEmpty())
        return;
    QString problem;
    if (PictureCache::instance().picture(file, &problem).isNull()) {
        const QString text = u"The file you have selected is not a valid picture file.\r\n(%1)\r\n%2"_qs.arg(file, problem);
        LogWrite(text);
        m_prompts.report(Prompts::Severity::Information, text, u"Bad Picture"_qs);
        return;
    }
    m_portrait = file;
    showPicture(file);
    goOnToOkay();
}
