/*
 * Turns the parsed JSON of one composition into a CompositionDefinition. The children are read
 * first, each with its blueprint, and get places in a list; masks and frames name children, and
 * these names are then resolved to places. Frames are read in order, since a child's state builds
 * on its latest one. The definition's init() does the final sorting, so nothing here depends on
 * the order of layers or labels in the file.
 */
#include "tarvex/framework/render/compositions/composition_reader.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "platform/core/errors.h"
#include "tarvex/framework/render/views/definitions.h"

namespace tarvex {

using platform::Ref;
using platform::ThrowError;
using platform::Value;
using Keys = CompositionFieldKeys;

namespace {

/// More views than any screen can need: a file that asks for them is not one of ours.
constexpr int mostViews = 20000;

// Serves for one read() only, which moves the gathered lists out. It keeps references to the JSON
// and the parts, so both must outlive it.
class Reader {
public:
    Reader(const Value& json, const CompositionParts& parts)
        : json_(json), parts_(parts), key_(json.text("key")) {}

    Ref<CompositionDefinition> read() {
        // The versions must match exactly as text; an older or a newer one is refused alike.
        if (const std::string version = json_.text("version"); version != compositionVersion) {
            throw ThrowError("Версия " + version + " конфигурации \"" + key_ +
                             "\" не поддерживается. Требуемая версия " + std::string(compositionVersion) +
                             ".");
        }
        definition_->urn = key_;
        readExemplars();
        readFrames();
        definition_->init(std::move(exemplars_), std::move(frames_), labels());
        return definition_;
    }

private:
    void readExemplars() {
        int views = 0;
        std::vector<std::string> masks;
        for (const auto& [name, record] : json_["exemplars"].fields()) {
            ChildConfig child;
            child.instanceName = name;
            child.accDescription = record.text("description");
            child.layerIndex = record.integer(Keys::STR_LAYER_INDEX);
            if (child.layerIndex < 0) throw ThrowError("стоп для теста");
            child.definition = blueprint(record);
            // A child without a blueprint gets no place, so masks and frames that name it find
            // nothing and pass over it. Places therefore count the children that were kept, not
            // the records in the file.
            if (!child.definition) continue;
            const auto* inner = dynamic_cast<const CompositionDefinition*>(child.definition.get());
            // Checked after each child, so that reading stops as soon as the sum passes the limit.
            // A composition inside counts with all its views.
            views += 1 + (inner ? inner->viewsCount() : 0);
            if (views > mostViews)
                throw ThrowError("The composition \"" + key_ + "\" has too many children.");
            places_.emplace(name, static_cast<int>(exemplars_.size()));
            exemplars_.push_back(std::move(child));
            masks.push_back(record.text("mask"));
        }
        // A second pass, because a mask may stand later in the file than the child it covers. If A
        // is masked by B and B by A, the first link is kept and the second dropped. Where one mask
        // serves several children, its maskFor names the last of them.
        for (std::size_t i = 0; i < exemplars_.size(); ++i) {
            const int mask = placeOf(masks[i]);
            if (mask < 0 || leadsTo(mask, static_cast<int>(i))) continue;
            exemplars_[i].maskedBy = mask;
            exemplars_[static_cast<std::size_t>(mask)].maskFor = static_cast<int>(i);
        }
    }

    Ref<ViewDefinition> blueprint(const Value& record) {
        const std::string type = record.text(Keys::STR_TYPE);
        const std::string item = record.text(Keys::STR_ITEM_NAME);
        if (type == kitElementType) {
            const std::string kit = record.text(Keys::STR_KIT);
            const auto& known = definition_->requiredGroups();
            // The kit is noted once, and before the element is looked up, so it counts as required
            // even when the element is not found.
            if (std::find(known.begin(), known.end(), kit) == known.end()) definition_->addRequiredGroup(kit);
            std::string name = item;
            // Elements are looked up with another separator than the file uses: "icons/close"
            // becomes "icons$close".
            std::replace(name.begin(), name.end(), '/', '$');
            return parts_.kitElement(kit, name);
        }
        if (type == compositionType) {
            if (Ref<ViewDefinition> found = parts_.composition(item + ".json")) return found;
            // Only the log uses the JSON path; the search goes by the item name. The child is left
            // out and the rest of the composition is still read.
            platform::Log::error("Не найдена одна из составляющих \"" + key_ + "\" композиций по пути \"" +
                                 record.text(Keys::STR_JSON_PATH, item) + "\"");
            return {};
        }
        if (type != textType) return {};
        const auto text = platform::make<TextFieldDefinition>();
        text->setConfig(record);
        return text;
    }

    int placeOf(const std::string& name) const {
        const auto found = places_.find(name);
        return found == places_.end() ? -1 : found->second;
    }

    /// Whether the masks of `from` lead to `to`: nothing can mask itself.
    bool leadsTo(int from, int to) const {
        // Ends because links that would close a ring are never stored, so each chain of masks runs
        // out at -1.
        for (; from >= 0; from = exemplars_[static_cast<std::size_t>(from)].maskedBy) {
            if (from == to) return true;
        }
        return false;
    }

    void readFrames() {
        // What is known of a child from the frames read so far. As frames count from 1 here, 0
        // means that it has not been seen yet.
        struct Seen {
            ViewConfig latest;
            int times = 0;
            std::size_t frame = 0;  // counted from 1
        };
        std::vector<Seen> seen(exemplars_.size());
        const Value::List& frames = json_["frames"].items();
        // A frame without known children stays as an empty one, so frame numbers keep their
        // meaning for the labels.
        frames_.resize(frames.size());
        for (std::size_t i = 0; i < frames.size(); ++i) {
            const Value::List& children = frames[i][Keys::STR_CHILDREN].items();
            frames_[i].configs.reserve(std::min(children.size(), exemplars_.size()));
            for (const Value& record : children) {
                const int place = placeOf(record.text(Keys::STR_EXEMPLAR));
                if (place < 0) continue;
                Seen& child = seen[static_cast<std::size_t>(place)];
                if (child.frame == i + 1) continue;  // shown twice on one frame
                child.frame = i + 1;
                child.latest.exemplar = place;
                // A child shown on frames 0, 2 and 3 gets 0, 1 and 2: frames that do not show it
                // are not counted.
                child.latest.syncFrame = child.times++;
                readState(record, child.latest);
                frames_[i].configs.push_back(child.latest);
            }
        }
    }

    static float number(const Value& value, double otherwise = 0) {
        const double read = value.asNumber(otherwise);
        // The comparison also fails for NaN and infinity, so these become 0 as well as numbers
        // that are too large.
        return std::abs(read) < 1e9 ? static_cast<float>(read) : 0;
    }

    /// `state` holds the child's latest one, whose matrix may be repeated.
    static void readState(const Value& record, ViewConfig& state) {
        // Without a list the matrix of the child's latest frame stays. Opacity and tint are set
        // anew each time and never carried over.
        if (const Value& matrix = record[Keys::STR_MATRIX]; matrix.isList()) {
            float* const parts[] = {&state.a, &state.b, &state.c, &state.d, &state.tx, &state.ty};
            for (std::size_t i = 0; i < std::size(parts); ++i) *parts[i] = number(matrix.at(i));
        }
        state.alpha = number(record[Keys::STR_ALPHA], 100) / 100;
        state.tintAmount = -1;
        // The red part decides whether there is a tint at all. An amount of 0 still counts as
        // tinted, and tint() then gives white, which leaves pictures as they are.
        if (!record.has(Keys::STR_TINT_RED)) return;
        state.tintAmount = std::clamp(number(record[Keys::STR_TINT_AMOUNT]) / 100, 0.0F, 1.0F);
        state.tintColor = 0;
        for (const std::string_view part : {Keys::STR_TINT_RED, Keys::STR_TINT_GREEN, Keys::STR_TINT_BLUE}) {
            // Each part pushes the former ones up by 8 bits: 255, 128 and 0 give 0xFF, 0xFF80 and
            // at last 0xFF8000.
            state.tintColor =
                state.tintColor << 8 | static_cast<platform::Rgb>(std::clamp(record.integer(part), 0, 255));
        }
    }

    std::vector<CompositionLabel> labels() const {
        std::vector<CompositionLabel> labels;
        const int last = static_cast<int>(json_["frames"].size()) - 1;
        for (const auto& [name, frame] : json_["labels"].fields()) {
            // The file counts label frames from 1. With 5 frames, 1 becomes 0 and 9 is drawn back
            // to 4. Without frames there is no valid range to clamp to, so the labels are dropped.
            if (last >= 0) labels.push_back({name, std::clamp(frame.asInt(1) - 1, 0, last)});
        }
        return labels;
    }

    const Value& json_;
    const CompositionParts& parts_;
    const std::string key_;
    const Ref<CompositionDefinition> definition_ = platform::make<CompositionDefinition>();
    std::vector<ChildConfig> exemplars_;
    std::unordered_map<std::string, int> places_;
    std::vector<CompositionFrame> frames_;
};

}  // namespace

Ref<CompositionDefinition> readComposition(const Value& json, const CompositionParts& parts) {
    return Reader(json, parts).read();
}

}  // namespace tarvex
