#pragma once

#include "hostobject.h"
#include "pagecontrol.h"

/// A number as it is; a text may name its unit, as in "1.5in", and then gives twips.
double lengthFrom(const Value &value);

inline Value settingValue(const QString &text) { return text; }
inline Value settingValue(double number) { return number; }
inline Value settingValue(float number) { return Value::fromSingle(number); }
inline Value settingValue(bool flag) { return flag; }
inline Value settingValue(int number) { return number; }
inline Value settingValue(quint32 color) { return Value::fromLong(qint32(color)); }

inline void setSetting(QString &text, const Value &value) { text = value.toText(); }
inline void setSetting(double &number, const Value &value) { number = lengthFrom(value); }
inline void setSetting(float &number, const Value &value) { number = float(value.toDouble()); }
inline void setSetting(bool &flag, const Value &value) { flag = value.toBool(); }
inline void setSetting(int &number, const Value &value) { number = value.toInt(); }
inline void setSetting(quint32 &color, const Value &value) { color = quint32(value.toInt()); }

/// A host object that draws: what the page control refuses reaches the script as an error.
template<class T>
class DrawingObject : public HostObject<T>
{
public:
    Value read(int position, Arguments &arguments) override
    {
        return translated([&] { return HostObject<T>::read(position, arguments); });
    }
    void write(int position, Arguments &arguments, const Value &value, bool set) override
    {
        translated([&] { HostObject<T>::write(position, arguments, value, set); });
    }

protected:
    // Members of the page control as members of this object, for its table. pageOf() finds the control.

    template<auto Member>
    static constexpr HostMember<T> setting(const char *name)
    {
        return HostMember<T>::property(
            name, [](T &o, Arguments &) -> Value { return settingValue(pageOf(o).*Member); },
            [](T &o, Arguments &, const Value &v) {
                setSetting(pageOf(o).*Member, v);
                pageOf(o).followSettings();
            });
    }

    /// Does something when it is written, and reads as an empty text: `Printer.Text = "a"`.
    template<void (PageControl::*Print)(const QString &)>
    static constexpr HostMember<T> printing(const char *name)
    {
        return HostMember<T>::property(
            name, [](T &, Arguments &) -> Value { return QString(); },
            [](T &o, Arguments &, const Value &v) { (pageOf(o).*Print)(v.toText()); });
    }

    template<void (PageControl::*Action)()>
    static constexpr HostMember<T> action(const char *name)
    {
        return HostMember<T>::method(name, 0, 0, [](T &o, Arguments &) { (pageOf(o).*Action)(); });
    }

private:
    template<class Call>
    static auto translated(Call call)
    {
        try {
            return call();
        } catch (const PageError &error) {
            throw ScriptError(error.number, error.text);
        }
    }
};

/// The page control as scripts see it, under the name "Printer". Lengths are twips.
class PageControlObject : public DrawingObject<PageControlObject>
{
public:
    static constexpr const char *scriptName = "Printer";
    static std::span<const HostMember<PageControlObject>> members();

    explicit PageControlObject(PageControl &control) : control(control) { }

    PageControl &control;
};

/// The font of the text or of header and footer, as `Printer.Font.Size`.
class PageFontObject : public HostObject<PageFontObject>
{
public:
    static constexpr const char *scriptName = "Font";
    static std::span<const HostMember<PageFontObject>> members();

    QString &name;
    double &size;
    bool &bold, &italic, &underline;

    PageFontObject(QString &name, double &size, bool &bold, bool &italic, bool &underline)
        : name(name), size(size), bold(bold), italic(italic), underline(underline)
    {
    }
};

/// A picture from a file, as LoadPicture gives it to scripts.
class PictureObject : public HostObject<PictureObject>
{
public:
    static constexpr const char *scriptName = "Picture";
    static std::span<const HostMember<PictureObject>> members();

    explicit PictureObject(const QImage &image) : image(image) { }

    QImage image;
};

inline PageControl &pageOf(PageControlObject &object) { return object.control; }

/// The colour behind a table's rows; nothing when it is left out, empty or 0: nobody wants black on black.
std::optional<quint32> colorArgument(const Arguments &arguments, int position);
Value valueOf(const QVariant &variant);
QVariant variantOf(const Value &value);
