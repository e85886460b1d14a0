#include "files/characterfile.h"
#include "ownfolders.h"
#include "programwindows.h"
#include "stepbuttons.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QAccessible>
#include <QAction>
#include <QComboBox>
#include <QDialog>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QTabBar>
#include <QTabWidget>
#include <QTest>
#include <QTextEdit>
#include <QToolButton>

#include <gmock/gmock.h>

namespace {

/// Wants to lose whatever is unsaved, and waits for nobody.
struct NoWaiting : DialogPrompts
{
    void report(Severity, const QString &text, const QString &) override { told += text; }
    Answer ask(const Question &) override { return Answer::No; }
    QStringList told;
};

/// Every window of the program, with a character that ships.
struct SampleWindows : testing::Test
{
    SampleWindows()
    {
        all = std::make_unique<ProgramWindows>(StartArguments::read({}), prompts);
        all->program.loadDataSet(all->program.chosenDataSet());
        EXPECT_TRUE(all->program.loader.load(folders().app + u"characters/Hedda Varn, warrior.kiv4"_qs));
        QApplication::processEvents();
    }
    ~SampleWindows() override { all.reset(); }

    void forEach(const std::function<void(QWidget &)> &look)
    {
        EXPECT_FALSE(all->samples.empty());
        for (const auto &[name, make] : all->samples) {
            SCOPED_TRACE(name.toStdString());
            const auto window = make();
            window->setAttribute(Qt::WA_DeleteOnClose, false); // it is ours
            window->show();
            QApplication::processEvents();
            look(*window);
        }
    }

    const OwnFolders home;
    NoWaiting prompts;
    std::unique_ptr<ProgramWindows> all;
};

std::string nameOf(const QWidget &widget)
{
    const QString name = widget.objectName().isEmpty() ? widget.parentWidget()->objectName() + u"/?"_qs : widget.objectName();
    const auto *button = qobject_cast<const QAbstractButton *>(&widget);
    return widget.metaObject()->className()
        + (u' ' + name + (button ? u" \""_qs + button->text() + u'"' : QString())).toStdString();
}

template<class... Kinds>
bool isOneOf(const QWidget &widget)
{
    return (qobject_cast<const Kinds *>(&widget) || ...);
}

/// Parts of Qt's own widgets are Qt's business.
bool isOurs(const QWidget &widget)
{
    const QWidget *owner = widget.parentWidget();
    return !widget.objectName().startsWith(u"qt_") && owner
        && !isOneOf<QAbstractSpinBox, QComboBox, QLineEdit, QTabBar, QAbstractItemView>(*owner);
}

/// What answers to Alt and a letter: "OK, Cancel" by the letters.
QMap<QString, QStringList> accessKeys(const QWidget &window)
{
    QMap<QString, QStringList> found;
    const auto add = [&](const QString &text) {
        if (const QKeySequence keys = QKeySequence::mnemonic(text); !keys.isEmpty())
            found[keys.toString()] += text;
    };
    for (const QWidget *widget : window.findChildren<QWidget *>()) {
        if (!widget->isVisible())
            continue;
        if (const auto *button = qobject_cast<const QAbstractButton *>(widget))
            add(button->text());
        else if (const auto *label = qobject_cast<const QLabel *>(widget); label && label->buddy())
            add(label->text());
        else if (const auto *group = qobject_cast<const QGroupBox *>(widget))
            add(group->title());
        else if (const auto *tabs = qobject_cast<const QTabBar *>(widget)) {
            for (int i = 0; i < tabs->count(); ++i)
                add(tabs->tabText(i));
        }
    }
    return found;
}

/// Whether the keyboard does without a stop here.
bool hasOwnKeys(const QAbstractButton &button)
{
    const auto *tool = qobject_cast<const QToolButton *>(&button);
    return !button.shortcut().isEmpty() || (tool && tool->defaultAction() && !tool->defaultAction()->shortcut().isEmpty())
        || (button.autoExclusive() && !button.isChecked()) // arrows choose another one
        || qobject_cast<const StepButtons *>(button.parentWidget()); // plus and minus do the same in the list
}

} // namespace

TEST_F(SampleWindows, LeaveTheCharacterAloneAndCloseByEsc)
{
    const auto saved = [&] { return characterFileBytes(*all->program.characters.current()); };
    const QByteArray before = saved();
    forEach([&](QWidget &window) {
        if (qobject_cast<QDialog *>(&window)) {
            QTest::keyClick(&window, Qt::Key_Escape);
            EXPECT_FALSE(window.isVisible()) << "Esc doesn't close it";
        }
        window.close();
        QApplication::processEvents();
        EXPECT_EQ(saved(), before);
    });
    EXPECT_THAT(prompts.told, testing::IsEmpty());
}

TEST_F(SampleWindows, GiveEachControlItsRoom)
{
    forEach([](QWidget &window) {
        for (const QWidget *widget : window.findChildren<QWidget *>()) {
            if (!widget->isVisible() || !isOurs(*widget)
                || !isOneOf<QAbstractButton, QComboBox, QLineEdit, QAbstractSpinBox>(*widget))
                continue;
            // A largest size that somebody set is no accident.
            const QSize least = widget->minimumSizeHint().boundedTo(widget->maximumSize());
            EXPECT_TRUE(widget->width() >= least.width() && widget->height() >= least.height())
                << nameOf(*widget) << ' ' << widget->width() << 'x' << widget->height() << ", needs " << least.width() << 'x'
                << least.height();
        }
    });
}

TEST_F(SampleWindows, NameWhatShowsNoText)
{
    forEach([](QWidget &window) {
        for (QWidget *widget : window.findChildren<QWidget *>()) {
            if (!widget->isVisible() || !isOurs(*widget)
                || !isOneOf<QAbstractButton, QAbstractItemView, QComboBox, QLineEdit, QAbstractSpinBox>(*widget))
                continue;
            const QAccessibleInterface *told = QAccessible::queryAccessibleInterface(widget);
            EXPECT_TRUE(told && !told->text(QAccessible::Name).isEmpty()) << nameOf(*widget) << " has no name";
        }
    });
}

TEST_F(SampleWindows, LeadToEachControlByTab)
{
    forEach([](QWidget &window) {
        window.activateWindow();
        const auto check = [&] {
            QSet<const QWidget *> reached;
            const QList<QTextEdit *> texts = window.findChildren<QTextEdit *>();
            const bool hasTools = !std::ranges::all_of(texts, &QTextEdit::isReadOnly); // Tab leads into the text, past them
            for (const Qt::Key key : {Qt::Key_Tab, hasTools ? Qt::Key_Backtab : Qt::Key_Tab}) {
                for (int i = 0; i < 200; ++i) {
                    QTest::keyClick(window.focusWidget() ? window.focusWidget() : &window, key);
                    if (const QWidget *now = window.focusWidget()) {
                        reached += now;
                        EXPECT_FALSE(now->visibleRegion().isEmpty()) << nameOf(*now) << " isn't in sight";
                    }
                }
            }
            for (const QWidget *widget : window.findChildren<QWidget *>()) {
                const auto *button = qobject_cast<const QAbstractButton *>(widget);
                if (!widget->isVisible() || !widget->isEnabled() || !isOurs(*widget) || (button && hasOwnKeys(*button))
                    || !isOneOf<QAbstractButton, QAbstractItemView, QComboBox, QLineEdit, QAbstractSpinBox, QTextEdit,
                                QPlainTextEdit, QTabBar>(*widget))
                    continue;
                EXPECT_TRUE(reached.contains(widget)) << nameOf(*widget) << " isn't reached";
            }
        };
        check();
        for (QTabWidget *tabs : window.findChildren<QTabWidget *>()) {
            for (int i = 1; i < tabs->count(); ++i) {
                tabs->setCurrentIndex(i);
                check();
            }
        }
    });
}

TEST_F(SampleWindows, GiveEachAccessKeyOneMeaning)
{
    forEach([&](QWidget &window) {
        QMap<QString, QStringList> menus;
        if (window.windowTitle().isEmpty()) { // stands in the main window
            for (const QAction *menu : all->window.menuBar()->actions()) {
                if (menu->isEnabled())
                    menus[QKeySequence::mnemonic(menu->text()).toString()] += menu->text();
            }
        }
        const auto check = [&] {
            const QMap<QString, QStringList> found = accessKeys(window);
            for (auto key = found.begin(); key != found.end(); ++key) {
                const QStringList meanings = key.value() + menus.value(key.key());
                EXPECT_EQ(meanings.size(), 1) << key.key().toStdString() << ": " << meanings.join(u", "_qs).toStdString();
            }
        };
        check();
        for (QTabWidget *tabs : window.findChildren<QTabWidget *>()) {
            for (int i = 1; i < tabs->count(); ++i) {
                tabs->setCurrentIndex(i);
                check();
            }
        }
    });
}

TEST_F(SampleWindows, BeginInTheFirstFieldAndNotOnTheButtonThatEndsThem)
{
    for (const QString &name : {u"Appearance"_qs, u"Campaign Settings"_qs, u"Reorder Prerequisites"_qs, u"Template Options"_qs}) {
        const auto window = all->samples.at(name)();
        window->show();
        EXPECT_TRUE(window->focusWidget() && !qobject_cast<QAbstractButton *>(window->focusWidget())) << qPrintable(name);
    }
}
