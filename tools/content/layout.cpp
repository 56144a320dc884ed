#include "content/layout.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <functional>
#include <sstream>
#include <utility>

namespace content {

namespace {

constexpr int mostFrames = 3600;  // a minute

void applyTextWords(TextStyle& style, const Line& line, size_t& index, bool& known) {
    const std::string& word = line.words[index].text;
    known = true;
    const auto next = [&]() -> const std::string& { return line.word(++index, "a value"); };
    if (word == "font")
        style.face = next();
    else if (word == "size")
        style.size = evaluate(next(), line);
    else if (word == "color") {
        style.color = next();
        if (style.color.size() != 7 || style.color[0] != '#' ||
            style.color.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string::npos)
            line.fail("a colour is written as #rrggbb");
    } else if (word == "align")
        style.align = next();
    else if (word == "lines")
        style.lineSpacing = evaluate(next(), line);
    else if (word == "box") {
        const auto box = split(next(), ',');
        if (box.size() != 2) line.fail("a text's box is written as WIDTH,HEIGHT");
        style.width = evaluate(box[0], line), style.height = evaluate(box[1], line);
    } else {
        known = false;
        return;
    }
    ++index;
}

std::string quoteJson(const std::string& text) {
    std::string out = "\"";
    for (const char c : text) {
        if (c == '"' || c == '\\') out += '\\';
        if (c == '\n')
            out += "\\n";
        else
            out += c;
    }
    return out + "\"";
}

std::string numberText(double value, int digits) {
    char text[40];
    std::snprintf(text, sizeof text, "%.*f", digits, value);
    std::string result = text;
    if (result.find('.') != std::string::npos) {
        result.erase(result.find_last_not_of('0') + 1);
        if (result.back() == '.') result.pop_back();
    }
    return result == "-0" ? "0" : result;
}

std::string matrixText(const Matrix& m) {
    std::string text = "[";
    for (const double value : {m.a, m.b, m.c, m.d}) text += numberText(value, 4) + ",";
    return text + numberText(m.tx, 2) + "," + numberText(m.ty, 2) + "]";
}

using Ranges = std::vector<std::pair<int, int>>;

/// Something that has a place: a picture, a text, or only a joint that others hang on.
struct Element {
    std::string name;
    const Line* line = nullptr;
    int parent = -1;
    Matrix base, inner;  // the drawn pose; what the content needs below the motion
    Motion motion;
    Ranges shown;  // empty: always
    std::optional<Exemplar> exemplar;
    std::string behind, inside;
    WindowContent content;  // paths below this element; its own entry has an empty path
};

struct Compiler {
    const Library& library;
    std::string path;  // key of the composition in work
    std::vector<std::string> kits;
    Layout result;

    const Item* findAmong(const std::vector<std::string>& links, const std::string& name, const Line& line,
                          std::string& near) const {
        const Item* found = nullptr;
        for (const std::string& kit : links) {
            if (!library.kits.contains(kit)) line.fail("there is no kit " + kit);
            for (const Item& item : library.kits.at(kit)) {
                if (item.name == name) return &item;
                const bool ends = item.name.size() > name.size() && item.name.ends_with(name) &&
                                  item.name[item.name.size() - name.size() - 1] == '/';
                if (ends && found && found->name != item.name)
                    line.fail("\"" + name + "\" may be " + found->name + " or " + item.name);
                if (ends && !found) found = &item;
                if (near.size() < 200 &&
                    item.name.find(name.substr(name.rfind('/') + 1)) != std::string::npos)
                    near += "\n    " + item.name;
            }
        }
        return found;
    }

    /// The layout's own kits come before those that all layouts share.
    const Item& findItem(const std::string& name, const Line& line) const {
        std::string near;
        const Item* found = findAmong(kits, name, line, near);
        if (!found) found = findAmong(library.styles.kits, name, line, near);
        if (!found) {
            std::string list;
            for (const auto& kit : kits) list += " " + kit;
            line.fail("no kit of this layout has \"" + name + "\"; kits:" + (list.empty() ? " none" : list) +
                      (near.empty() ? "" : "\n  similar:" + near));
        }
        return *found;
    }

    void readKits(const Line& line) {
        for (size_t i = 1; i < line.words.size(); ++i) {
            if (!library.kits.contains(line.words[i].text))
                line.fail("there is no kit " + line.words[i].text);
            kits.push_back(line.words[i].text);
        }
    }

    /// Header lines and elements of one composition.
    struct Body {
        Composition composition;
        std::vector<Element> elements;
        int frames = 0;
        bool button = false, live = false, ghost = false;
    };

    static Ranges readRanges(const std::string& text, const Line& line) {
        Ranges ranges;
        for (const auto& part : split(text, ',')) {
            const size_t dash = part.find('-');
            const int first = static_cast<int>(evaluate(part.substr(0, dash), line));
            ranges.emplace_back(first, dash == std::string::npos
                                           ? first
                                           : static_cast<int>(evaluate(part.substr(dash + 1), line)));
        }
        return ranges;
    }

    /// Reads all properties from `index` on. Flags of windows go to the element's own content entry.
    void readProperties(const Line& line, size_t index, Element& element) const {
        while (index < line.words.size()) {
            const std::string word = line.words[index].text;
            if (line.words[index].quoted) line.fail("the text \"" + word + "\" belongs to no property");
            const auto next = [&]() -> const std::string& {
                return line.word(++index, ("a value after \"" + word + "\"").c_str());
            };
            Exemplar* shown = element.exemplar ? &*element.exemplar : nullptr;
            const bool text = shown && shown->kind == Exemplar::Kind::text;
            bool known = false;
            if (text) applyTextWords(shown->style, line, index, known);
            if (known) continue;
            if (word == "on") {
                element.shown = readRanges(next(), line);
            } else if (word == "in") {
                element.inside = next();
            } else if (word == "behind") {
                element.behind = next();
            } else if (word == "mask" && shown) {
                shown->mask = next();
            } else if (word == "describe" && shown) {
                shown->description = next();
            } else if (word == "key" && text) {
                const std::string& wanted = next();
                const auto found = library.texts.find(wanted);
                if (!wanted.empty()) {
                    if (found == library.texts.end()) line.fail("texts/en.txt has no \"" + wanted + "\"");
                    if (shown->text.empty()) shown->text = found->second;
                    element.content.emplace_back("", wanted);
                }
            } else if (word == "size" && shown && shown->item) {
                resize(element, next(), line);
            } else if (word == "button" || word == "stop") {
                if (shown) shown->plays = false;
                element.content.emplace_back("", word);
            } else if (word == "fps") {
                const std::string& rate = next();
                if (shown) shown->fps = evaluate(rate, line);
                element.content.emplace_back("", "fps=" + rate);
            } else if (readMotion(line, index, library.styles.motions, element.motion)) {
                continue;
            } else {
                line.fail("\"" + word + "\" is no property of " +
                          (text    ? "a text"
                           : shown ? "this"
                                   : "a group"));
            }
            ++index;
        }
    }

    /// `size` speaks of the drawing's canvas. Nine-slices stretch only between their cuts, so margins stay.
    static void resize(Element& element, const std::string& text, const Line& line) {
        const Item& item = *element.exemplar->item;
        const Rect& box = item.canvas;
        const auto parts = split(text, ',');
        const double width = evaluate(parts[0], line),
                     height = parts.size() > 1 ? evaluate(parts[1], line) : box.height;
        if (item.kind != KitEntry::Kind::nineSlice) {
            element.inner = Matrix::scaling(width / box.width,
                                            parts.size() > 1 ? height / box.height : width / box.width);
            return;
        }
        const auto fit = [](double start, double length, double wanted, double ink, double inkLength) {
            const double scale = (wanted - (length - inkLength)) / inkLength;
            return std::pair{scale, start * wanted / length + (ink - start) - ink * scale};
        };
        const auto [scaleX, x] = fit(box.x, box.width, width, item.x, item.width);
        const auto [scaleY, y] = fit(box.y, box.height, height, item.y, item.height);
        element.inner = {scaleX, 0, 0, scaleY, x, y};
    }

    void addRig(const Line& line, Body& body, int parent) {
        const Item& item = findItem(line.word(2, "the figure's item"), line);
        if (item.kind != KitEntry::Kind::rig) line.fail("\"" + item.name + "\" is no figure (rig)");
        const int figure = static_cast<int>(body.elements.size());
        const std::string name = line.words[0].text;
        body.elements.push_back({name, &line, parent, {}, {}, {}, {}, {}, {}, {}, {}});
        readProperties(line, 3, body.elements.back());
        std::map<std::string, int> joints{{"", figure}};
        for (const auto& part : item.rig.parts) {
            joints[part.name] = static_cast<int>(body.elements.size());
            Element joint;
            joint.name = name + "." + part.name;
            joint.line = &line;
            joint.parent = joints.at(part.parent);
            joint.base = part.pose;
            body.elements.push_back(std::move(joint));
        }
        for (const auto& piece : item.rig.pieces) {
            Element element;
            element.name = name + "_" + piece.name;
            element.line = &line;
            element.parent = joints.at(piece.part);
            element.exemplar.emplace();
            element.exemplar->item = &findItem(item.name + "/" + piece.name, line);
            body.elements.push_back(std::move(element));
        }
        for (const Line& child : line.children) {
            if (const auto part = joints.find(child.words[0].text); part != joints.end()) {
                readProperties(child, 1, body.elements[static_cast<size_t>(part->second)]);
                continue;
            }
            const size_t first = body.elements.size();
            addElement(child, body, figure);
            for (size_t i = first; i < body.elements.size(); ++i) {
                Element& element = body.elements[i];
                if (joints.contains(element.inside))
                    element.parent = joints.at(element.inside), element.inside.clear();
                if (const auto part = joints.find(element.behind);
                    !element.behind.empty() && part != joints.end())
                    element.behind = name + "_" + part->first;
            }
        }
    }

    /// A use of a defined piece: its lines with the parameters filled in. `index` moves on to the properties.
    Line expand(const Define& define, const Line& line, size_t& index) const {
        std::map<std::string, std::string> values;
        for (const auto& parameter : define.parameters)
            if (parameter.value) values[parameter.name] = *parameter.value;
        size_t position = 0;
        for (; index < line.words.size(); ++index) {
            const Word& word = line.words[index];
            const size_t equals = word.quoted ? std::string::npos : word.text.find('=');
            if (equals != std::string::npos) {
                const std::string name = word.text.substr(0, equals);
                const auto known =
                    std::find_if(define.parameters.begin(), define.parameters.end(),
                                 [&](const auto& parameter) { return parameter.name == name; });
                if (known == define.parameters.end())
                    line.fail("\"" + line.words[1].text + "\" has no parameter \"" + name + "\"");
                // name="two words" comes as two words of which the second is quoted.
                const bool quoted = equals + 1 == word.text.size() && index + 1 < line.words.size() &&
                                    line.words[index + 1].quoted;
                values[name] = quoted ? line.words[++index].text : word.text.substr(equals + 1);
            } else if (!word.quoted && (isProperty(word.text) || word.text == "on" || word.text == "in" ||
                                        word.text == "behind" || word.text == "pivot" ||
                                        word.text == "mask" || word.text == "fps" || word.text == "stop" ||
                                        library.styles.motions.contains(word.text))) {
                break;
            } else {
                if (position == define.parameters.size()) line.fail("too many values: \"" + word.text + "\"");
                values[define.parameters[position++].name] = word.text;
            }
        }
        for (const auto& parameter : define.parameters)
            if (!values.contains(parameter.name))
                line.fail("the value of \"" + parameter.name + "\" is missing");
        Line body = define.line;
        const auto fill = [&](auto& self, Line& into) -> void {
            for (Word& word : into.words) {
                if (word.text.find('$') == std::string::npos) continue;
                for (auto it = values.rbegin(); it != values.rend(); ++it)
                    word.text = replaceAll(std::move(word.text), "$" + it->first, it->second);
            }
            for (Line& child : into.children) self(self, child);
        };
        for (Line& child : body.children) fill(fill, child);
        return body;
    }

    void checkLetters(const std::string& text, const std::string& face, const Line& line) const {
        const auto font = library.fonts.find(face);
        if (font == library.fonts.end()) line.fail("there is no font \"" + face + "\"");
        bool inPlaceholder = false;  // "{0}": the code fills it
        for (const char32_t letter : decodeUtf8(text)) {
            inPlaceholder |= letter == '{';
            if (!inPlaceholder && letter != '\n' && !font->second.contains(letter))
                line.fail("the font " + face + " has no letter U+" +
                          std::to_string(static_cast<int>(letter)));
            if (letter == '}') inPlaceholder = false;
        }
    }

    /// Whether the layout is the one in work, or shows it through others.
    bool leadsHere(const std::string& link, std::set<std::string>& seen) const {
        if ("compositions/" + link == own) return true;
        const fs::path file = library.root / "layouts" / (link + ".layout");
        if (!seen.insert(link).second || !fs::exists(file)) return false;
        const std::function<bool(const std::vector<Line>&)> search = [&](const std::vector<Line>& lines) {
            return std::any_of(lines.begin(), lines.end(), [&](const Line& line) {
                const bool shows = line.words.size() > 2 && line.words[1] == "layout";
                return (shows && leadsHere(line.words[2].text, seen)) || search(line.children);
            });
        };
        return search(readLines(file, library.root));
    }

    std::deque<Line> expanded;  // elements point to their lines
    const std::string own = path;

    void addElement(const Line& line, Body& body, int parent) {
        const std::string& name = line.words[0].text;
        const std::string& kind = line.word(1, "what it is (pic, text, clip …)");
        if (name.find_first_of("./") != std::string::npos)
            line.fail("names of children have no \".\" and no \"/\"");
        Element element;
        element.name = name;
        element.line = &line;
        element.parent = parent;
        const auto add = [&](size_t index) {
            readProperties(line, index, element);
            if (element.exemplar && element.exemplar->kind == Exemplar::Kind::text) {
                const TextStyle& style = element.exemplar->style;
                if (style.face.empty()) line.fail("a text needs a font");
                checkLetters(element.exemplar->text, style.face, line);
                const double x = style.align == "left" ? 0 : style.align == "right" ? 1 : .5;
                element.inner = Matrix::translation(-style.width * x, -style.height / 2);
            }
            if (element.exemplar) element.exemplar->name = name;
            body.elements.push_back(std::move(element));
        };
        const auto addClip = [&](const std::vector<Line>& lines, size_t index) {
            const std::string outer = std::exchange(path, path + "/" + name);
            Body child = compileBody(lines);
            child.composition.key = std::exchange(path, outer);
            element.exemplar.emplace();
            element.exemplar->kind = Exemplar::Kind::composition;
            if (child.button) element.exemplar->plays = false, element.content.emplace_back("", "button");
            if (child.ghost) element.exemplar->description = "ghost ";
            if (child.live) element.exemplar->description += "live " + numberText(child.composition.fps, 2);
            collectContent(child, element.content);
            element.exemplar->composition = child.composition.key;
            result.compositions.push_back(std::move(child.composition));
            add(index);
        };
        const auto addGroup = [&](const std::vector<Line>& lines, size_t index) {
            const int self = static_cast<int>(body.elements.size());
            add(index);
            for (const Line& child : lines)
                if (!readHeader(child, body)) addElement(child, body, self);
        };
        if (kind == "pic") {
            element.exemplar.emplace();
            element.exemplar->item = &findItem(line.word(2, "the item"), line);
            if (element.exemplar->item->kind == KitEntry::Kind::rig)
                line.fail("\"" + line.words[2].text + "\" is a figure: write \"rig\"");
            add(3);
        } else if (kind == "text") {
            element.exemplar.emplace();
            element.exemplar->kind = Exemplar::Kind::text;
            const std::string& style = line.word(2, "the text's style");
            const auto found = library.styles.texts.find(style);
            if (found == library.styles.texts.end()) line.fail("there is no text style \"" + style + "\"");
            element.exemplar->style = found->second;
            size_t index = 3;
            if (index < line.words.size() && line.words[index].quoted)
                element.exemplar->text = line.words[index++].text;
            add(index);
        } else if (kind == "layout") {
            const std::string& link = line.word(2, "the layout");
            if (!fs::exists(library.root / "layouts" / (link + ".layout")))
                line.fail("there is no layouts/" + link + ".layout");
            if (std::set<std::string> seen; leadsHere(link, seen))
                line.fail("the layout contains itself by way of \"" + link + "\"");
            element.exemplar.emplace();
            element.exemplar->kind = Exemplar::Kind::composition;
            element.exemplar->composition = "compositions/" + link;
            add(3);
        } else if (kind == "clip") {
            addClip(line.children, 2);
        } else if (kind == "group") {
            addGroup(line.children, 2);
        } else if (kind == "rig") {
            addRig(line, body, parent);
        } else if (const auto define = library.styles.defines.find(kind);
                   define != library.styles.defines.end()) {
            size_t index = 2;
            expanded.push_back(expand(define->second, line, index));
            const Line& piece = expanded.back();
            if (define->second.group)
                addGroup(piece.children, index);
            else
                addClip(piece.children, index);
        } else {
            line.fail("\"" + kind +
                      "\" is neither pic, text, layout, clip, group, rig nor a piece of styles/");
        }
    }

    bool readHeader(const Line& line, Body& body) {
        const std::string& word = line.words[0].text;
        const bool second = line.words.size() > 1;
        if (word == "button" && !second) {
            body.button = true;
        } else if (word == "live" && !second) {
            body.live = true;
        } else if (word == "ghost" && !second) {
            body.ghost = true;
        } else if (word == "frames" && line.words.size() == 2) {
            body.frames = static_cast<int>(evaluate(line.words[1].text, line));
        } else if (word == "fps" && line.words.size() == 2) {
            body.composition.fps = evaluate(line.words[1].text, line);
        } else if (word == "label" && line.words.size() == 3 &&
                   std::isdigit(static_cast<unsigned char>(line.words[2].text[0]))) {
            body.composition.labels.emplace_back(line.words[1].text,
                                                 static_cast<int>(evaluate(line.words[2].text, line)));
        } else if (word == "kits") {
            readKits(line);
        } else if (word == "window" && line.words.size() == 2) {
            result.windows.push_back(line.words[1].text);
        } else {
            return false;
        }
        return true;
    }

    static void collectContent(const Body& body, WindowContent& into) {
        for (const Element& element : body.elements)
            for (const auto& [path, value] : element.content)
                into.emplace_back(path.empty() ? element.name : element.name + "." + path, value);
    }

    Body compileBody(const std::vector<Line>& lines) {
        Body body;
        for (const Line& line : lines)
            if (!readHeader(line, body)) addElement(line, body, -1);
        link(body);
        emitFrames(body);
        return body;
    }

    /// Resolves "in" and "behind".
    static void link(Body& body) {
        std::map<std::string, int> names;
        for (size_t i = 0; i < body.elements.size(); ++i)
            if (!names.emplace(body.elements[i].name, static_cast<int>(i)).second)
                body.elements[i].line->fail("the name \"" + body.elements[i].name + "\" occurs twice");
        for (Element& element : body.elements) {
            if (element.inside.empty()) continue;
            const auto found = names.find(element.inside);
            if (found == names.end())
                element.line->fail("there is no \"" + element.inside + "\" to move with");
            element.parent = found->second;
            int steps = 0;
            for (int at = element.parent; at >= 0; at = body.elements[static_cast<size_t>(at)].parent)
                if (++steps > 1000) element.line->fail("\"" + element.name + "\" moves along with itself");
        }
    }

    void emitFrames(Body& body) const {
        Composition& composition = body.composition;
        double last = std::max(body.frames, 1);
        if (body.frames == 0) {
            for (const Element& element : body.elements) {
                last = std::max(last, element.motion.lastFrame());
                for (const auto& range : element.shown)
                    last = std::max(last, static_cast<double>(range.second));
            }
            for (const auto& label : composition.labels)
                last = std::max(last, static_cast<double>(label.second));
        }
        if (last > mostFrames)
            throw SourceError("content/layouts" + own.substr(12) + ".layout: has more than " +
                              std::to_string(mostFrames) + " frames");
        std::vector<size_t> order;
        for (size_t i = 0; i < body.elements.size(); ++i)
            if (body.elements[i].exemplar) order.push_back(i);
        for (size_t i = 0; i < body.elements.size(); ++i) {
            const Element& element = body.elements[i];
            if (element.behind.empty()) continue;
            const auto place = std::find_if(order.begin(), order.end(), [&](size_t other) {
                return body.elements[other].name == element.behind;
            });
            if (place == order.end())
                element.line->fail("there is no picture \"" + element.behind + "\" to stand behind");
            const size_t other = *place;
            std::erase(order, i);
            order.insert(std::find(order.begin(), order.end(), other), i);
        }
        for (const size_t index : order) {
            Element& element = body.elements[index];
            element.exemplar->name = element.name;
            composition.exemplars.push_back(*element.exemplar);
        }
        for (const Exemplar& exemplar : composition.exemplars) {
            if (exemplar.item && std::find(composition.kits.begin(), composition.kits.end(),
                                           exemplar.item->kit) == composition.kits.end())
                composition.kits.push_back(exemplar.item->kit);
            if (!exemplar.mask.empty() &&
                std::none_of(composition.exemplars.begin(), composition.exemplars.end(),
                             [&](const Exemplar& other) { return other.name == exemplar.mask; }))
                for (const Element& element : body.elements)
                    if (element.name == exemplar.name)
                        element.line->fail("there is no picture \"" + exemplar.mask + "\" to mask with");
        }
        for (int frame = 1; frame <= static_cast<int>(std::lround(last)); ++frame) {
            std::vector<Pose> poses(body.elements.size());
            std::vector<char> state(body.elements.size());  // 0 unknown, 1 hidden, 2 shown
            const auto resolve = [&](auto& self, size_t index) -> void {
                if (state[index]) return;
                const Element& element = body.elements[index];
                bool shown = element.shown.empty();
                for (const auto& [from, to] : element.shown) shown |= frame >= from && frame <= to;
                Pose pose = element.motion.at(frame);
                pose.matrix = element.base * pose.matrix;
                if (element.parent >= 0) {
                    const auto parent = static_cast<size_t>(element.parent);
                    self(self, parent);
                    shown &= state[parent] == 2;
                    pose.matrix = poses[parent].matrix * pose.matrix;
                    pose.alpha *= poses[parent].alpha;
                    if (!pose.tint) pose.tint = poses[parent].tint;
                }
                poses[index] = pose;
                state[index] = shown ? 2 : 1;
            };
            auto& states = composition.frames.emplace_back();
            for (size_t i = 0; i < order.size(); ++i) {
                resolve(resolve, order[i]);
                if (state[order[i]] != 2) continue;
                Pose pose = poses[order[i]];
                pose.matrix = pose.matrix * body.elements[order[i]].inner;
                states.push_back({static_cast<int>(i), pose});
            }
        }
    }
};

}  // namespace

std::string Composition::json() const {
    std::ostringstream out;
    out << "{\"key\":" << quoteJson(key) << ",\"version\":\"1.1.2\",\"exemplars\":{";
    for (size_t i = 0; i < exemplars.size(); ++i) {
        const Exemplar& e = exemplars[i];
        out << (i ? "," : "") << '\n' << quoteJson(e.name) << ":{\"i\":" << exemplars.size() - 1 - i;
        if (e.kind == Exemplar::Kind::item) {
            out << ",\"t\":\"kit element\",\"k\":" << quoteJson(e.item->kit + ".kit")
                << ",\"n\":" << quoteJson(e.item->name);
        } else if (e.kind == Exemplar::Kind::composition) {
            out << ",\"t\":\"composition\",\"n\":" << quoteJson(e.composition)
                << ",\"p\":" << quoteJson(e.composition);
        } else {
            out << ",\"t\":\"text\",\"text\":" << quoteJson(e.text)
                << ",\"width\":" << numberText(e.style.width, 1)
                << ",\"height\":" << numberText(e.style.height, 1)
                << ",\"border\":false,\"alignment\":" << quoteJson(e.style.align)
                << ",\"bold\":false,\"italic\":false,\"face\":" << quoteJson(e.style.face)
                << ",\"fillColor\":" << quoteJson(e.style.color)
                << ",\"lineSpacing\":" << numberText(e.style.lineSpacing, 1)
                << ",\"size\":" << numberText(e.style.size, 1);
        }
        if (!e.mask.empty()) out << ",\"mask\":" << quoteJson(e.mask);
        if (!e.description.empty()) out << ",\"description\":" << quoteJson(e.description);
        out << '}';
    }
    out << "},\"frames\":[";
    std::vector<std::string> matrices(exemplars.size());
    for (size_t f = 0; f < frames.size(); ++f) {
        out << (f ? "," : "") << "\n{\"c\":[";
        for (size_t i = 0; i < frames[f].size(); ++i) {
            const auto& [index, pose] = frames[f][i];
            const Exemplar& e = exemplars[static_cast<size_t>(index)];
            std::string matrix = matrixText(pose.matrix);
            std::string& known = matrices[static_cast<size_t>(index)];
            out << (i ? "," : "") << "{\"e\":" << quoteJson(e.name)
                << ",\"m\":" << (matrix == known ? "0" : matrix);
            known = std::move(matrix);
            if (pose.alpha < .9995) out << ",\"a\":" << numberText(pose.alpha * 100, 1);
            if (pose.tint) {
                Tint tint = *pose.tint;
                // Pictures are multiplied by their tint, so the amount goes into the colour.
                if (e.item && e.item->kind != KitEntry::Kind::nineSlice) {
                    for (double* channel : {&tint.red, &tint.green, &tint.blue})
                        *channel = std::max(1.0, 255 - (255 - *channel) * tint.amount / 100);
                    tint.amount = 100;
                }
                out << ",\"r\":" << std::lround(tint.red) << ",\"g\":" << std::lround(tint.green)
                    << ",\"b\":" << std::lround(tint.blue) << ",\"ta\":" << numberText(tint.amount, 1);
            }
            out << '}';
        }
        out << "]}";
    }
    out << "]";
    if (!labels.empty()) {
        out << ",\"labels\":{";
        for (size_t i = 0; i < labels.size(); ++i)
            out << (i ? "," : "") << quoteJson(labels[i].first) << ':' << labels[i].second;
        out << '}';
    }
    out << "}\n";
    return out.str();
}

Styles readStyles(const fs::path& root) {
    Styles styles;
    if (!fs::exists(root / "styles")) return styles;
    std::vector<fs::path> files;
    for (const auto& entry : fs::directory_iterator(root / "styles"))
        if (entry.path().extension() == ".style") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for (const auto& file : files) {
        for (const Line& line : readLines(file, root)) {
            const std::string& what = line.words[0].text;
            const bool group = what == "define" && line.word(1, "a name") == "group";
            const std::string& name = line.word(group ? 2 : 1, "a name");
            const bool taken = what == "text"     ? styles.texts.contains(name)
                               : what == "motion" ? styles.motions.contains(name)
                                                  : styles.defines.contains(name);
            if (taken) line.fail("styles/ has a " + what + " \"" + name + "\" already");
            if (what == "kits") {
                for (size_t index = 1; index < line.words.size(); ++index)
                    styles.kits.push_back(line.words[index].text);
            } else if (what == "text") {
                TextStyle style;
                for (size_t index = 2; index < line.words.size();) {
                    bool known = false;
                    applyTextWords(style, line, index, known);
                    if (!known)
                        line.fail("\"" + line.words[index].text + "\" is no property of a text style");
                }
                styles.texts[name] = style;
            } else if (what == "motion") {
                styles.motions[name] = readNamedMotion(line, 2);
            } else if (what == "define") {
                Define define{group, {}, line};
                for (size_t index = group ? 3 : 2; index < line.words.size(); ++index) {
                    const std::string& word = line.words[index].text;
                    const size_t equals = word.find('=');
                    if (equals == std::string::npos) {
                        define.parameters.push_back({word, std::nullopt});
                    } else {
                        const bool quoted = equals + 1 == word.size() && index + 1 < line.words.size() &&
                                            line.words[index + 1].quoted;
                        define.parameters.push_back({word.substr(0, equals), quoted
                                                                                 ? line.words[index + 1].text
                                                                                 : word.substr(equals + 1)});
                        index += quoted;
                    }
                }
                styles.defines[name] = std::move(define);
            } else {
                line.fail("a style line begins with text, motion, define or kits");
            }
        }
    }
    return styles;
}

std::string layoutKey(const fs::path& file, const fs::path& root) {
    return "compositions/" + file.lexically_relative(root / "layouts").replace_extension().generic_string();
}

Layout compileLayout(const fs::path& file, const Library& library) {
    Compiler compiler{library, layoutKey(file, library.root), {}, {}, {}};
    const std::vector<Line> lines = readLines(file, library.root);
    Compiler::Body body = compiler.compileBody(lines);
    body.composition.key = compiler.path;
    Compiler::collectContent(body, compiler.result.content);
    compiler.result.compositions.push_back(std::move(body.composition));
    compiler.result.kits.insert(compiler.kits.begin(), compiler.kits.end());
    for (const Composition& composition : compiler.result.compositions)
        compiler.result.kits.insert(composition.kits.begin(), composition.kits.end());
    return std::move(compiler.result);
}

}  // namespace content
