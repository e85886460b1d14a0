#include "prompts.h"
#include "scripthost.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QRegularExpression>

namespace {

/// Collects what a script prints, and has a member of each kind that hosts offer.
class Recorder : public HostObject<Recorder>
{
public:
    static constexpr const char *scriptName = "Recorder";
    static std::span<const HostMember<Recorder>> members();

    bool isAlive() const override { return m_isAlive; }
    Enumerator enumerator() override
    {
        return [count = 0](Value &item) mutable {
            item = ++count;
            return count <= 3;
        };
    }

    QStringList lines;

private:
    static QString shown(const Value &value)
    {
        const bool hasText = !value.isObject() || (value.rawObject() && value.rawObject()->defaultMember() >= 0);
        if (value.isNull() || value.isMissing() || value.isArray() || !hasText)
            return u'<' + (value.isMissing() ? u"Missing"_qs : value.typeName()) + u'>';
        return value.toText();
    }

    Value print(const Arguments &arguments)
    {
        QStringList parts;
        for (int i = 0; i < arguments.count(); ++i)
            parts.append(shown(arguments[i]));
        lines.append(parts.join(u' '));
        return {};
    }

    bool m_isAlive = true;
    int m_size = 1;
    QMap<QString, QString> m_grid;
};

std::span<const HostMember<Recorder>> Recorder::members()
{
    using M = HostMember<Recorder>;
    static constexpr M members[] = {
        M::method("Print", 0, -1, [](Recorder &r, Arguments &a) { return r.print(a); }),
        M::property(
            "Size", [](Recorder &r, Arguments &) { return Value(r.m_size); },
            [](Recorder &r, Arguments &, const Value &v) { r.m_size = v.toInt(); }),
        M::property(
            "Cell", 1, 2, [](Recorder &r, Arguments &a) { return Value(r.m_grid[a.text(0) + a.text(1, {})]); },
            [](Recorder &r, Arguments &a, const Value &v) { r.m_grid[a.text(0) + a.text(1, {})] = v.toText(); })
            .standard(),
        M::property("Names", [](Recorder &, Arguments &) { return Value::fromList(QStringList{u"a"_qs, u"b"_qs}); }),
        M::method("Measure", 1, 2,
                  [](Recorder &, Arguments &a) {
                      a.assign(0, 12);
                      a.assign(1, u"cm"_qs);
                      return Value(true);
                  }),
        M::method("Refuse", 0, 0, [](Recorder &, Arguments &) -> Value { throw ScriptError(1234, u"Not today"_qs, u"Host"_qs); }),
        M::method("Die", 0, 0,
                  [](Recorder &r, Arguments &) {
                      r.m_isAlive = false;
                      return Value();
                  }),
    };
    return members;
}

/// A case is a heading, `'--- what it shows`, and a script. Behind its lines stand what it prints,
/// `' -> text` (`|` between the lines of a loop), or the error that ends it, `' !! 13 Type mismatch`.
struct ScriptCase
{
    QString name;
    int firstLine = 0;
    QStringList code;
    QStringList expected;
    QString error;
    int errorLine = 0;
};

QList<ScriptCase> casesIn(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return {};
    QList<ScriptCase> cases;
    int number = 0;
    for (const QString &line : QString::fromUtf8(file.readAll()).split(u'\n')) {
        ++number;
        if (line.startsWith(u"'---")) {
            cases.append({line.mid(4).trimmed(), number, {}, {}, {}, 0});
            continue;
        }
        if (cases.isEmpty())
            continue;
        ScriptCase &current = cases.last();
        current.code.append(line);
        if (const qsizetype output = line.indexOf(u"' ->"); output >= 0) {
            for (const QString &part : line.mid(output + 4).split(u'|'))
                current.expected.append(part.trimmed());
        }
        if (const qsizetype error = line.indexOf(u"' !!"); error >= 0) {
            current.error = line.mid(error + 4).trimmed();
            current.errorLine = int(current.code.size());
        }
    }
    return cases;
}

void check(const ScriptCase &scriptCase)
{
    Prompts prompts;
    const auto recorder = makeShared<Recorder>();
    ScriptReport report;
    {
        ScriptHost host(prompts);
        host.setTimeLimit(std::chrono::seconds(3), {}); // enough under the sanitizers
        host.addObject(u"Host"_qs, recorder, true);
        host.addCode(scriptCase.code.join(u'\n'));
        report = host.error();
    }
    QStringList lines = recorder->lines;
    for (QString &line : lines)
        line = line.trimmed();
    EXPECT_EQ(lines.join(u'\n').toStdString(), scriptCase.expected.join(u'\n').toStdString());
    const QString error = report.number ? QString::number(report.number) + u' ' + report.description : QString();
    if (scriptCase.error.isEmpty() || scriptCase.error.contains(u' '))
        EXPECT_EQ(error.toStdString(), scriptCase.error.toStdString());
    else
        EXPECT_EQ(QString::number(report.number).toStdString(), scriptCase.error.toStdString()) << error.toStdString();
    EXPECT_EQ(report.line, scriptCase.errorLine);
}

class ScriptCases : public testing::TestWithParam<std::string>
{ };

TEST_P(ScriptCases, GiveWhatTheirLinesSay)
{
    const QList<ScriptCase> cases = casesIn(QString::fromStdString(GetParam()));
    EXPECT_FALSE(cases.isEmpty());
    for (const ScriptCase &scriptCase : cases) {
        SCOPED_TRACE(GetParam() + ':' + std::to_string(scriptCase.firstLine) + ": " + scriptCase.name.toStdString());
        check(scriptCase);
    }
}

std::vector<std::string> caseFiles()
{
    const QDir folder(QStringLiteral(TEST_FOLDER "/cases"));
    std::vector<std::string> files;
    for (const QString &name : folder.entryList({u"*.vbs"_qs}))
        files.push_back(folder.filePath(name).toStdString());
    return files;
}

INSTANTIATE_TEST_SUITE_P(Files, ScriptCases, testing::ValuesIn(caseFiles()),
                         [](const auto &info) { return QFileInfo(QString::fromStdString(info.param)).baseName().toStdString(); });

} // namespace
