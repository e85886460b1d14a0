#include "prompts.h"
#include "scripthost.h"

#include <benchmark/benchmark.h>

#include <QProcess>

#include <chrono>

// The same small programs as scripts and in Python 3, each timed by itself, without its start. The
// best of several rounds counts, as other work on the machine only ever adds to a time.

namespace {

class Counter : public HostObject<Counter>
{
public:
    static constexpr const char *scriptName = "Counter";
    static std::span<const HostMember<Counter>> members()
    {
        using M = HostMember<Counter>;
        static constexpr M members[] = {
            M::method("Add", 1, 1, [](Counter &c, Arguments &a) { return Value(c.m_sum = (c.m_sum + a.integer(0)) & 1023); }),
        };
        return members;
    }

private:
    int m_sum = 0;
};

constexpr int rounds = 10;

struct Program
{
    const char *name;
    const char *script;
    const char *python;
};

constexpr Program programs[] = {
    {"Arithmetic",
     R"(Function Work()
    Dim i, sum
    sum = 0
    For i = 1 To 1000000
        If i Mod 3 = 0 Then sum = sum + i * 2 Else sum = sum - i
    Next
    Work = sum
End Function)",
     R"(def work():
    sum = 0
    for i in range(1, 1000001):
        if i % 3 == 0: sum = sum + i * 2
        else: sum = sum - i
    return sum)"},
    {"WhileLoop",
     R"(Function Work()
    Dim i, x
    i = 0 : x = 0.5
    While i < 1000000
        x = x * 1.0000001 + 0.25
        i = i + 1
    Wend
    Work = x
End Function)",
     R"(def work():
    i = 0
    x = 0.5
    while i < 1000000:
        x = x * 1.0000001 + 0.25
        i = i + 1
    return x)"},
    {"JoiningTexts",
     R"(Function Work()
    Dim i, text
    For i = 1 To 300000
        text = text & "item " & i & ", "
    Next
    Work = Len(text)
End Function)",
     R"(def work():
    text = ""
    for i in range(1, 300001):
        text += "item " + str(i) + ", "
    return len(text))"},
    {"ProcedureCalls",
     R"(Function Fib(n)
    If n < 2 Then Fib = n Else Fib = Fib(n - 1) + Fib(n - 2)
End Function
Function Work()
    Work = Fib(25)
End Function)",
     R"(def fib(n):
    if n < 2: return n
    else: return fib(n - 1) + fib(n - 2)
def work():
    return fib(25))"},
    {"Arrays",
     R"(Function Work()
    Dim a(100000), i, j, count
    For i = 2 To 100000 : a(i) = True : Next
    For i = 2 To 316
        If a(i) Then
            For j = i * i To 100000 Step i : a(j) = False : Next
        End If
    Next
    For i = 2 To 100000
        If a(i) Then count = count + 1
    Next
    Work = count
End Function)",
     R"(def work():
    a = [None] * 100001
    for i in range(2, 100001): a[i] = True
    for i in range(2, 317):
        if a[i]:
            for j in range(i * i, 100001, i): a[j] = False
    count = 0
    for i in range(2, 100001):
        if a[i]: count = count + 1
    return count)"},
    {"Dictionary",
     R"(Function Work()
    Dim d, i, key
    Set d = CreateObject("Scripting.Dictionary")
    For i = 1 To 200000
        key = "k" & (i Mod 1000)
        If d.Exists(key) Then d(key) = d(key) + 1 Else d.Add key, 1
    Next
    Work = d.Count
End Function)",
     R"(def work():
    d = {}
    for i in range(1, 200001):
        key = "k" + str(i % 1000)
        if key in d: d[key] = d[key] + 1
        else: d[key] = 1
    return len(d))"},
    {"HostCalls",
     R"(Function Work()
    Dim i, sum
    For i = 1 To 500000 : sum = Host.Add(i) : Next
    Work = sum
End Function)",
     R"(import operator, collections
def work():
    host = collections.deque([0], 1) # an object whose methods are native code
    for i in range(1, 500001): sum = host.append(i)
    return sum)"},
};

void script(benchmark::State &state, const Program &program)
{
    Prompts prompts;
    ScriptHost host(prompts);
    host.addObject(QStringLiteral("Host"), makeShared<Counter>());
    if (!host.addCode(QString::fromLatin1(program.script)))
        state.SkipWithError(host.error().description.toUtf8().constData());
    for (auto _ : state) {
        double best = 1e9;
        for (int round = 0; round < rounds; ++round) {
            const auto start = std::chrono::steady_clock::now();
            if (!host.run(QStringLiteral("Work")))
                state.SkipWithError(host.error().description.toUtf8().constData());
            best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
        state.SetIterationTime(best);
    }
}

void python(benchmark::State &state, const Program &program)
{
    const QString text = QString::fromLatin1(program.python)
        + QStringLiteral(
              "\nimport time\nwork()\nt = []\nfor _ in range(%1):\n s = time.perf_counter(); work(); t.append(time.perf_counter() - s)\nprint(min(t))\n")
              .arg(rounds);
    for (auto _ : state) {
        QProcess process;
        process.start(QStringLiteral("python3"), {QStringLiteral("-c"), text});
        process.waitForFinished(-1);
        const double seconds = process.readAllStandardOutput().trimmed().toDouble();
        if (seconds <= 0) {
            state.SkipWithError("python3 gave no time");
            break;
        }
        state.SetIterationTime(seconds);
    }
}

} // namespace

int main(int argc, char **argv)
{
    for (const Program &program : programs) {
        const std::string name = program.name;
        benchmark::RegisterBenchmark((name + "/Script").c_str(), [&](auto &state) { script(state, program); })
            ->Unit(benchmark::kMillisecond)
            ->UseManualTime()
            ->Iterations(1);
        benchmark::RegisterBenchmark((name + "/Python").c_str(), [&](auto &state) { python(state, program); })
            ->Unit(benchmark::kMillisecond)
            ->UseManualTime()
            ->Iterations(1);
    }
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
