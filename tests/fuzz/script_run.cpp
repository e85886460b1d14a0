#include "prompts.h"
#include "scripthost.h"

// Any text as a script: it may fail in any way but this program's. A little host object gives it
// something to call.

namespace {

class Target : public HostObject<Target>
{
public:
    static constexpr const char *scriptName = "Target";
    static std::span<const HostMember<Target>> members()
    {
        using M = HostMember<Target>;
        static constexpr M members[] = {
            M::method("Print", 0, -1,
                      [](Target &, Arguments &a) {
                          for (int i = 0; i < a.count(); ++i)
                              a[i].typeName();
                          return Value();
                      }),
            M::property(
                "Item", 0, 2, [](Target &t, Arguments &) { return t.m_content; },
                [](Target &t, Arguments &, const Value &v) { t.m_content = v.isObject() ? Value() : v; })
                .standard(),
            M::method("Fill", 1, 1,
                      [](Target &t, Arguments &a) {
                          a.assign(0, t.m_content);
                          return Value(1);
                      }),
        };
        return members;
    }
    Enumerator enumerator() override
    {
        return [count = 0](Value &item) mutable {
            item = ++count;
            return count < 4;
        };
    }

private:
    Value m_content;
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const char *data, size_t size)
{
    Prompts prompts;
    ScriptHost host(prompts);
    host.setTimeLimit(std::chrono::milliseconds(50), {});
    host.addObject(QStringLiteral("Host"), makeShared<Target>(), true);
    host.addCode(QString::fromUtf8(data, qsizetype(size)));
    for (const QString &procedure : host.procedures().mid(0, 3))
        host.run(procedure);
    return 0;
}
