#pragma once

#include "value.h"

#include <QHash>

#include <vector>

/// Counts what the values of all scripts hold, so that a runaway script meets error 7 and not the end
/// of the computer's memory.
class MemoryBudget
{
public:
    static void take(qint64 bytes)
    {
        if (s_used + bytes > limit)
            throw ScriptError(ScriptError::OutOfMemory);
        s_used += bytes;
    }
    static void giveBack(qint64 bytes) { s_used -= bytes; }

private:
    static constexpr qint64 limit = qint64(1) << 30;
    static inline qint64 s_used = 0;
};

/// The characters of a text. With one owner and room left, appending happens in place.
struct TextData
{
    int references;
    int length;
    int capacity;
    quint32 hash; ///< 0: not known yet; see endsInHalf()
    char16_t characters[1];

    static constexpr int longest = 1 << 28;

    /// One reference, which the caller holds.
    static TextData *create(qint64 length, qint64 capacity);
    static TextData *create(QStringView text);
    void addReference() { ++references; }
    void release()
    {
        if (--references == 0)
            destroy();
    }
    void destroy() noexcept;
    QStringView view() const { return QStringView(characters, length); }
    /// Whether the last character is only one byte of two, as LeftB and ChrB leave it. Whatever is appended completes it.
    bool endsInHalf() const { return hash == half; }
    static constexpr quint32 half = 1; // no hash of a whole text
    quint32 knownHash()
    {
        if (!hash)
            hash = quint32(qHash(view())) | 1u << 31; // the low bits choose the bucket
        return hash;
    }
};

/// Error 9 with the index at fault.
[[noreturn]] void failWithIndex(const Value &index);

/// An array owns its elements; each variable has an array of its own. The first index runs fastest,
/// so the last dimension can grow without moving anything.
struct ArrayData
{
    int references = 1;
    int locks = 0;      ///< a For Each or a ByRef element holds on to the elements
    bool isFixed = false;
    std::vector<int> extents; ///< elements of each dimension; none: never allocated
    int size = 0;
    Value *elements = nullptr;

    static ArrayData *create(const std::vector<int> &extents);
    static ArrayData *create(int count) { return create(std::vector<int>{count}); }
    ArrayData *copy() const;
    void addReference() { ++references; }
    void release()
    {
        if (--references == 0)
            delete this;
    }
    ~ArrayData();

    /// New extents, keeping what fits: only the last may differ from the old ones.
    void resize(const std::vector<int> &newExtents);
    void clearElements();
    /// \a indices must be plain values, see settleIndices().
    Value *element(const Value *indices, int count);
};

/// Puts the default values of objects in their place. That may run script code, so it comes before any
/// look at the array.
void settleIndices(Value *indices, int count);
