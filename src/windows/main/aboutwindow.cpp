#include "aboutwindow.h"

#include "answerdialog.h"
#include "launching.h"
#include "pictures.h"
#include "settingslists.h"
#include "version.h"

#include <QLabel>
#include <QTextBrowser>

AboutWindow::AboutWindow(Prompts &prompts, bool beAbout, QWidget *parent)
    : QDialog(parent, beAbout ? Qt::Dialog : Qt::SplashScreen), m_working(plainLabel(u"Loading..."_qs, u"lblWorking"_qs))
{
    setObjectName(u"frmSplash"_qs);
    setWindowTitle(beAbout ? u"About Quarn Chartomy"_qs : QString());
    auto *emblem = new QLabel;
    emblem->setPixmap(picture(u"program"_qs).pixmap(QSize(96, 96), devicePixelRatioF()));
    auto *name = plainLabel(u"Quarn Chartomy"_qs);
    QFont large = name->font();
    large.setPointSizeF(large.pointSizeF() * 2);
    name->setFont(large);
    auto *notices = plainLabel(rightsNotice() + u' '
                                   + u"This software uses the FreeImage open source image library, under the FreeImage Public "
                                     "License, Version 1.0. See its web site for details."_qs,
                               u"txtCopyright"_qs);

    auto *texts = inColumn({name, plainLabel(u'b' + VersionText(), u"lblVersion"_qs), notices});
    int count = 0;
    for (const IniEntry &link : IniReadKIVLinks()) {
        if (count == 8)
            break;
        auto *label = named(u"lblLink(%1)"_qs.arg(count++), new QLabel(u"<a href=\"#\">%1</a>"_qs.arg(link.key.toHtmlEscaped())));
        label->setTextInteractionFlags(Qt::TextBrowserInteraction);
        connect(label, &QLabel::linkActivated, this, [&prompts, target = link.value] { LaunchDocument(target, prompts); });
        texts->addWidget(label);
    }
    texts->addStretch();
    texts->addWidget(m_working);
    if (beAbout) {
        m_working->hide();
        texts->addWidget(pushButton(u"btnOkay"_qs, u"&OK"_qs, this, &QDialog::accept), 0, Qt::AlignRight);
    }

    auto *layout = inRow({{emblem, 0, Qt::AlignTop}, {texts, 1}});
    setLayout(layout);
    layout->setSpacing(layout->spacing() * 3);
    setMinimumWidth(sizeForText(*this, 75, 1).width());
}

void AboutWindow::setStatus(const QString &status)
{
    m_working->setText(status.trimmed());
    m_working->repaint();
}

CreditsWindow::CreditsWindow(QWidget *parent) : QDialog(parent)
{
    setObjectName(u"frmCredits"_qs);
    setWindowTitle(u"Credits"_qs);
    auto *text = new QTextBrowser;
    setNames(*text, u"rtfText"_qs, windowTitle());
    text->setHtml(u"<p><b><i>Quarn Chartomy</i></b> was designed, written and produced by the people of Hollin Games.</p>"
                  "<p>The <b><i>Quarn</i></b> rules, the data files, the sheets, the example characters and all pictures in "
                  "this program are their own work as well.</p>"
                  "<p>Thanks to everybody who read proofs, sent corrections and played.</p>"_qs);
    setLayout(inColumn({text, {pushButton(u"btnOkay"_qs, u"&OK"_qs, this, &QDialog::accept), 0, Qt::AlignRight}}));
    resize(sizeForText(*this, 60, 14));
}
