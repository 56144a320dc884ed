/*
 * Keeps the register of classes and runs the life of counted objects. make<T>() announces the
 * class in Making::current, the Object constructor takes it, and the last release ends the life
 * and deletes the object. Weak holders look at a separate Life record, so they fall silent even if
 * the memory stays.
 */
#include "platform/core/object.h"

#include <algorithm>
#include <stdexcept>

namespace platform {

namespace {

std::vector<const Class*>& allClasses() {
    static std::vector<const Class*> classes;
    return classes;
}

std::string_view bareName(std::string_view full) {
    const auto end = full.find('<');
    // Looks before '<' only, as template arguments may have colons too: a::B<c::D> becomes
    // B<c::D>.
    const auto colons = full.substr(0, end).rfind("::");
    return colons == std::string_view::npos ? full : full.substr(colons + 2);
}

/// Far above any true number of holders: an object that is being destroyed is not destroyed again.
constexpr std::uint32_t beingDestroyed = 1U << 30;

}  // namespace

const Class* detail::Making::current = nullptr;

Class::Class(std::string_view full, Ref<Object> (*creator)())
    : fullName(full), name(bareName(full)), create(creator) {
    allClasses().push_back(this);
}

const Class* findClass(std::string_view name) {
    for (const Class* known : allClasses()) {
        if (known->name == name) return known;
    }
    return nullptr;
}

std::vector<LivingCount> livingObjects() {
    std::vector<LivingCount> counts;
    for (const Class* known : allClasses()) {
        if (known->living > 0) counts.push_back({known->fullName, known->living});
    }
    std::sort(counts.begin(), counts.end(), [](const auto& a, const auto& b) { return a.name < b.name; });
    return counts;
}

// Taking the class also clears it, so the next object cannot pass for one of this class.
Object::Object() : class_(std::exchange(detail::Making::current, nullptr)) {
    if (!class_) throw std::logic_error("an Object was not made by make<T>()");
    ++class_->living;
}

Object::~Object() {
    endLife();
    --class_->living;
}

void Object::endLife() {
    alive_ = false;
    if (life_.object()) life_.life_->object_ = nullptr;
}

void Object::beginLife() {
    endLife();
    // Old holders keep the ended record; life() makes a new one when next asked.
    life_ = LifeRef();
    alive_ = true;
}

LifeRef Object::life() const {
    // A life that is over needs a record too: what is hung on it stays silent.
    if (!life_.life_) life_ = LifeRef(new Life(alive_ ? const_cast<Object*>(this) : nullptr));
    return life_;
}

void Object::release() {
    if (--holders_ > 0) return;
    endLife();
    // A Ref made and dropped during destruction returns the count to this value, not to 0.
    holders_ = beingDestroyed;
    delete this;
}

}  // namespace platform
