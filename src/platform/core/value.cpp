/*
 * Implements a JSON-like value whose copies are cheap. Lists and objects sit behind shared
 * pointers, and copies share them until an edit passes through ownList or ownFields, which first
 * makes a private copy if anyone else holds the data. Reading a missing key or index, or the wrong
 * kind, yields an absent value, an empty range or the caller's default. Objects keep their fields
 * in order of insertion, and large ones add a hash index that must stay in step with the list.
 */
#include "platform/core/value.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <unordered_map>

namespace platform {

namespace {
// Lookups return references, so what they give for a missing thing must outlive the call.
const Value absentValue;
const Value::List noItems;
constexpr std::size_t nowhere = static_cast<std::size_t>(-1);
// Up to 12 fields are searched one by one; the 13th brings the index.
constexpr std::size_t smallObject = 12;
}  // namespace

struct Value::Fields {
    Fields() = default;
    // The index sits in a unique_ptr, which cannot be copied, so the copy builds its own.
    Fields(const Fields& other) : list(other.list) { findPlaces(); }

    std::vector<Field> list;
    /// Only of large objects: nearly all have one field, two or three.
    std::unique_ptr<std::unordered_map<std::string, std::size_t>> places;

    std::size_t find(std::string_view key) const;
    Value& add(std::string_view key, Value value);
    void erase(std::size_t place);

private:
    void findPlaces();
};

const std::string Value::emptyText;

Value::Value() = default;
Value::Value(std::nullptr_t) : data_(nullptr) {}
Value::Value(Kind flagOrNumber, double value)
    : data_(flagOrNumber == Kind::flag ? Data(value != 0) : Data(value)) {}
Value::Value(std::string text) : data_(std::move(text)) {}
Value::Value(std::string_view text) : data_(std::string(text)) {}
// `text` must not be null, as std::string is built straight from it.
Value::Value(const char* text) : data_(std::string(text)) {}
Value::Value(List items) : data_(std::make_shared<List>(std::move(items))) {}
Value::Value(const Value& other) = default;
Value::Value(Value&& other) noexcept = default;
Value& Value::operator=(const Value& other) = default;
Value& Value::operator=(Value&& other) noexcept = default;
Value::~Value() = default;

Value Value::list(std::initializer_list<Value> items) { return Value(List(items)); }

Value Value::object(std::initializer_list<Field> fields) {
    Value made;
    made.data_ = std::make_shared<Fields>();
    // Goes through set, so of equal keys the last value wins, in the place of the first.
    for (const auto& [key, value] : fields) made.set(key, value);
    return made;
}

std::size_t Value::Fields::find(std::string_view key) const {
    if (places) {
        const auto found = places->find(std::string(key));
        return found == places->end() ? nowhere : found->second;
    }
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (list[i].first == key) return i;
    }
    return nowhere;
}

// Does not look whether the key is there already; edit does so before calling. The returned
// reference holds until the list next grows or loses a field.
Value& Value::Fields::add(std::string_view key, Value value) {
    if (list.empty()) list.reserve(2);
    list.emplace_back(std::string(key), std::move(value));
    if (places) {
        places->emplace(key, list.size() - 1);
    } else {
        // Does nothing while the object is small, and indexes the whole list once it has outgrown
        // smallObject.
        findPlaces();
    }
    return list.back().second;
}

void Value::Fields::erase(std::size_t place) {
    list.erase(list.begin() + static_cast<std::ptrdiff_t>(place));
    // The fields behind the gap have moved down by one, so their indexed places are wrong. An
    // object back at 12 fields loses its index here.
    findPlaces();
}

void Value::Fields::findPlaces() {
    places.reset();
    if (list.size() <= smallObject) return;
    places = std::make_unique<std::unordered_map<std::string, std::size_t>>();
    for (std::size_t i = 0; i < list.size(); ++i) places->emplace(list[i].first, i);
}

bool Value::asFlag(bool otherwise) const {
    const auto* flag = std::get_if<bool>(&data_);
    return flag ? *flag : otherwise;
}

double Value::asNumber(double otherwise) const {
    const auto* number = std::get_if<double>(&data_);
    return number ? *number : otherwise;
}

int Value::asInt(int otherwise) const {
    // NaN fails both comparisons below, so a value that is no number ends in `otherwise`, as a
    // stored NaN does.
    const double number = asNumber(std::numeric_limits<double>::quiet_NaN());
    // Casting a double beyond the range of int is undefined. The cast cuts off the fraction, so
    // the bounds lie one past each end: 2147483647.9 gives 2147483647, while 2147483648 gives
    // `otherwise`.
    if (!(number > -2147483649.0 && number < 2147483648.0)) return otherwise;
    return static_cast<int>(number);
}

// The result may refer to `otherwise` itself, so a temporary given there must not be outlived.
const std::string& Value::asText(const std::string& otherwise) const {
    const auto* text = std::get_if<std::string>(&data_);
    return text ? *text : otherwise;
}

const Value& Value::operator[](std::string_view key) const {
    if (const auto* fields = std::get_if<std::shared_ptr<Fields>>(&data_)) {
        const std::size_t place = (*fields)->find(key);
        if (place != nowhere) return (*fields)->list[place].second;
    }
    return absentValue;
}

std::string Value::text(std::string_view key, std::string_view otherwise) const {
    const Value& value = (*this)[key];
    return value.isText() ? value.asText() : std::string(otherwise);
}

const Value::List& Value::items() const {
    const auto* list = std::get_if<std::shared_ptr<List>>(&data_);
    return list ? **list : noItems;
}

std::span<const Value::Field> Value::fields() const {
    const auto* fields = std::get_if<std::shared_ptr<Fields>>(&data_);
    return fields ? std::span<const Field>((*fields)->list) : std::span<const Field>();
}

const Value& Value::at(std::size_t index) const {
    const List& list = items();
    return index < list.size() ? list[index] : absentValue;
}

// What is neither list nor object has size 0, texts included.
std::size_t Value::size() const { return isObject() ? fields().size() : items().size(); }

Value::List& Value::ownList() {
    auto* list = std::get_if<std::shared_ptr<List>>(&data_);
    // Any other kind is thrown away for an empty list, so push can start from an absent value but
    // also replaces a text.
    if (!list) return *data_.emplace<std::shared_ptr<List>>(std::make_shared<List>());
    // Others still read this list, so it is copied before the write. The copy goes one level deep:
    // nested lists and objects stay shared until they are edited themselves.
    if (list->use_count() > 1) *list = std::make_shared<List>(**list);
    return **list;
}

Value::Fields& Value::ownFields() {
    auto* fields = std::get_if<std::shared_ptr<Fields>>(&data_);
    if (!fields) return *data_.emplace<std::shared_ptr<Fields>>(std::make_shared<Fields>());
    if (fields->use_count() > 1) *fields = std::make_shared<Fields>(**fields);
    return **fields;
}

// In v.push(v) the item already shares the list, so ownList splits them and the list never
// contains itself.
Value& Value::push(Value item) {
    ownList().push_back(std::move(item));
    return *this;
}

Value& Value::set(std::string_view key, Value value) {
    edit(key) = std::move(value);
    return *this;
}

// Adds a missing key with an absent value. Use the reference at once: a new field may move it, and
// a copy of this Value made in between would share what is written through it.
Value& Value::edit(std::string_view key) {
    Fields& fields = ownFields();
    const std::size_t place = fields.find(key);
    return place == nowhere ? fields.add(key, {}) : fields.list[place].second;
}

Value& Value::edit(std::size_t index) {
    List& list = ownList();
    // The gap is filled with nulls: index 3 on an empty list makes four items.
    if (index >= list.size()) list.resize(index + 1, Value(nullptr));
    return list[index];
}

bool Value::erase(std::string_view key) {
    // Asked first, since ownFields would turn another kind into an empty object or copy shared
    // fields for nothing.
    if (!has(key)) return false;
    Fields& fields = ownFields();
    fields.erase(fields.find(key));
    return true;
}

void Value::eraseAt(std::size_t index) {
    // Checked through items(), which changes nothing, before ownList may copy or convert.
    if (index >= items().size()) return;
    List& list = ownList();
    list.erase(list.begin() + static_cast<std::ptrdiff_t>(index));
}

bool Value::operator==(const Value& other) const {
    if (kind() != other.kind()) return false;
    if (isList()) return items() == other.items();
    if (isObject()) {
        // The order of keys is kept, but it is no part of the meaning.
        return size() == other.size() && std::ranges::all_of(fields(), [&](const Field& field) {
                   return other.has(field.first) && other[field.first] == field.second;
               });
    }
    return data_ == other.data_;
}

std::string numberText(double number) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number > 0 ? "Infinity" : "-Infinity";
    // Catches -0 as well, which would otherwise keep its sign.
    if (number == 0) return "0";
    char digits[64];
    // The same limits as in JavaScript: 1e20 is written out in full, 1e21 as 1e+21. to_chars gives
    // the fewest digits that read back as the same number, so 0.1 stays 0.1, and within these
    // limits 64 characters are enough.
    const bool plain = std::abs(number) < 1e21 && std::abs(number) >= 1e-6;
    const auto end = plain ? std::to_chars(digits, std::end(digits), number, std::chars_format::fixed)
                           : std::to_chars(digits, std::end(digits), number);
    return {digits, end.ptr};
}

}  // namespace platform
