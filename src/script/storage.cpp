#include "storage.h"

#include "operators.h"

#include <QScopedValueRollback>

#include <cstdlib>

namespace {

constexpr int headSize = offsetof(TextData, characters);

int countOf(const std::vector<int> &extents)
{
    qint64 count = extents.empty() ? 0 : 1;
    for (const int extent : extents) {
        count *= extent;
        if (count > (1 << 27))
            throw ScriptError(ScriptError::OutOfMemory);
    }
    return int(count);
}

// All bits zero is an Empty value, so fresh memory needs no further work.
Value *allocate(int count)
{
    if (count == 0)
        return nullptr;
    MemoryBudget::take(qint64(count) * sizeof(Value));
    auto *elements = static_cast<Value *>(std::calloc(count, sizeof(Value)));
    if (!elements) {
        MemoryBudget::giveBack(qint64(count) * sizeof(Value));
        throw ScriptError(ScriptError::OutOfMemory);
    }
    return elements;
}

} // namespace

TextData *TextData::create(qint64 length, qint64 capacity)
{
    if (length > longest)
        throw ScriptError(ScriptError::OutOfMemory);
    const qint64 bytes = headSize + capacity * 2;
    MemoryBudget::take(bytes);
    auto *text = static_cast<TextData *>(std::malloc(bytes));
    if (!text) {
        MemoryBudget::giveBack(bytes);
        throw ScriptError(ScriptError::OutOfMemory);
    }
    text->references = 1;
    text->length = int(length);
    text->capacity = int(capacity);
    text->hash = 0;
    return text;
}

TextData *TextData::create(QStringView text)
{
    if (text.isEmpty())
        return nullptr;
    TextData *data = create(text.size(), text.size());
    std::memcpy(data->characters, text.utf16(), text.size() * 2);
    return data;
}

void TextData::destroy() noexcept
{
    MemoryBudget::giveBack(headSize + qint64(capacity) * 2);
    std::free(this);
}

ArrayData *ArrayData::create(const std::vector<int> &extents)
{
    const int size = countOf(extents);
    Value *elements = allocate(size);
    auto *array = new ArrayData;
    array->extents = extents;
    array->size = size;
    array->elements = elements;
    return array;
}

ArrayData *ArrayData::copy() const
{
    static int depth = 0; // arrays within arrays are copied and destroyed by recursion, which must not use up the stack
    if (depth >= 200)
        throw ScriptError(ScriptError::OutOfStack);
    const QScopedValueRollback nesting(depth, depth + 1);
    Shared<ArrayData> copy;
    {
        ArrayData *fresh = create(extents);
        copy = Shared<ArrayData>(fresh);
        fresh->release();
    }
    for (int i = 0; i < size; ++i)
        copy->elements[i] = elements[i];
    copy->addReference();
    return copy.get();
}

ArrayData::~ArrayData()
{
    clearElements();
    std::free(elements);
    MemoryBudget::giveBack(qint64(size) * sizeof(Value));
}

void ArrayData::clearElements()
{
    for (int i = 0; i < size; ++i)
        elements[i].clear();
}

void ArrayData::resize(const std::vector<int> &newExtents)
{
    if (extents.size() != newExtents.size() || !std::equal(extents.begin(), extents.end() - 1, newExtents.begin())) {
        throw ScriptError(ScriptError::SubscriptOutOfRange);
    }
    const int newSize = countOf(newExtents);
    Value *fresh = allocate(newSize);
    const int kept = std::min(size, newSize);
    if (kept > 0)
        std::memcpy(static_cast<void *>(fresh), elements, kept * sizeof(Value));
    Value *old = std::exchange(elements, fresh);
    const int oldSize = std::exchange(size, newSize);
    extents = newExtents;
    for (int i = kept; i < oldSize; ++i)
        old[i].clear();
    std::free(old);
    MemoryBudget::giveBack(qint64(oldSize) * sizeof(Value));
}

void settleIndices(Value *indices, int count)
{
    for (int i = 0; i < count; ++i) {
        if (indices[i].variable().isObject())
            indices[i] = defaultValue(indices[i]);
    }
}

void failWithIndex(const Value &index)
{
    failWith(ScriptError::SubscriptOutOfRange, QStringLiteral("[number: ") + index.variable().toText() + u']');
}

Value *ArrayData::element(const Value *indices, int count)
{
    if (count == 0 || count != int(extents.size()))
        throw ScriptError(ScriptError::SubscriptOutOfRange);
    int position = 0;
    int stride = 1;
    for (int i = 0; i < count; ++i) {
        const int index = indices[i].variable().toInt();
        if (index < 0 || index >= extents[i])
            failWithIndex(indices[i]);
        position += index * stride;
        stride *= extents[i];
    }
    return elements + position;
}
