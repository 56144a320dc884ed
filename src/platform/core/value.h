#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace platform {

/// Loose data: server answers, settings, levels, saved state. A value is null, a flag, a number, a text, a
/// list or an object whose keys keep their order; one that is not there is "absent", which differs from null.
/// It copies by meaning (and cheaply: copies share their parts until one of them is changed).
///
/// Readers use the accessors with a default, which never fail on a wrong type.
class Value {
public:
    enum class Kind { absent, null, flag, number, text, list, object };
    using List = std::vector<Value>;
    using Field = std::pair<std::string, Value>;

    // Nearly every source makes and copies values: with these bodies out of sight they all compile faster.
    Value();
    Value(std::nullptr_t);
    template <class T>
        requires std::is_arithmetic_v<T>
    Value(T value) : Value(std::is_same_v<T, bool> ? Kind::flag : Kind::number, static_cast<double>(value)) {}
    Value(std::string text);
    Value(std::string_view text);
    Value(const char* text);
    Value(List items);
    Value(const Value& other);
    Value(Value&& other) noexcept;
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept;
    ~Value();

    static Value list(std::initializer_list<Value> items = {});
    static Value object(std::initializer_list<Field> fields = {});

    Kind kind() const { return static_cast<Kind>(data_.index()); }
    bool isAbsent() const { return kind() == Kind::absent; }
    bool isNull() const { return kind() == Kind::null; }
    bool isFlag() const { return kind() == Kind::flag; }
    bool isNumber() const { return kind() == Kind::number; }
    bool isText() const { return kind() == Kind::text; }
    bool isList() const { return kind() == Kind::list; }
    bool isObject() const { return kind() == Kind::object; }
    /// Neither absent nor null.
    bool isSet() const { return kind() > Kind::null; }

    // The value itself.
    bool asFlag(bool otherwise = false) const;
    double asNumber(double otherwise = 0) const;
    /// A number cut toward zero; one outside the range of int gives `otherwise`.
    int asInt(int otherwise = 0) const;
    const std::string& asText(const std::string& otherwise = emptyText) const;

    // A field of an object.
    const Value& operator[](std::string_view key) const;
    bool has(std::string_view key) const { return !(*this)[key].isAbsent(); }
    bool flag(std::string_view key, bool otherwise = false) const { return (*this)[key].asFlag(otherwise); }
    double number(std::string_view key, double otherwise = 0) const {
        return (*this)[key].asNumber(otherwise);
    }
    int integer(std::string_view key, int otherwise = 0) const { return (*this)[key].asInt(otherwise); }
    std::string text(std::string_view key, std::string_view otherwise = {}) const;

    // All items or fields; none where the value is something else.
    const List& items() const;
    std::span<const Field> fields() const;
    const Value& at(std::size_t index) const;
    std::size_t size() const;

    // Changes. They turn the value into a list or an object when it is none yet.
    Value& push(Value item);
    Value& set(std::string_view key, Value value);
    /// The field itself, to change it in place; made when it is not there.
    Value& edit(std::string_view key);
    Value& edit(std::size_t index);
    bool erase(std::string_view key);
    void eraseAt(std::size_t index);

    bool operator==(const Value& other) const;

private:
    struct Fields;
    using Data = std::variant<std::monostate, std::nullptr_t, bool, double, std::string,
                              std::shared_ptr<List>, std::shared_ptr<Fields>>;

    Value(Kind flagOrNumber, double value);
    List& ownList();
    Fields& ownFields();

    static const std::string emptyText;
    Data data_;
};

/// The shortest decimal form: "40", "0.5".
std::string numberText(double number);

/// A text that is not JSON gives an absent value, and says why in `error`.
Value parseJson(std::string_view text, std::string* error = nullptr);
/// On one line, or laid out with `indent` blanks a level.
std::string toJson(const Value& value, int indent = -1);

/// The runtime's binary form of data (AMF 3): exactly one value. Bytes that are not one give an absent value.
Value parseAmf(std::span<const std::uint8_t> bytes, std::string* error = nullptr);
std::vector<std::uint8_t> toAmf(const Value& value);

}  // namespace platform
