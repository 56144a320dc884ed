/*
 * Compiles the nested lines of a layout into compositions. Header lines set up a body as a whole;
 * the others become elements of one flat list, tied together by the index of their parent. A clip
 * is compiled as a body of its own and shown by its key, while a group adds its lines to the body
 * around it. Items are looked up while the lines are read, so a kit has to be named before its
 * pictures. Once a body has its lines, its elements are linked, its length is settled and its
 * frames are written.
 */
#include "content/layout.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <utility>

#include "platform/core/utf8.h"

namespace content {

namespace {

constexpr int mostFrames = 3600;  // a minute

/// Header lines and elements of one composition.
struct Body {
    Composition composition;
    std::vector<Element> elements;
    int frames = 0;  // 0: as many as its motions take
    // Read by addClip, when it turns the finished body into an element of the body around it.
    bool button = false, live = false, ghost = false;

    // The place the next element will get. Callers ask before they add it, to use it as the parent
    // of what follows.
    int nextIndex() const { return static_cast<int>(elements.size()); }
    // Puts the element's name before each path. A value of "title" inside a clip "card" becomes
    // "card.title" one level up; an empty path means the element itself.
    void collectContent(WindowContent& into) const {
        for (const Element& element : elements)
            for (const auto& [path, value] : element.content)
                into.emplace_back(path.empty() ? element.name : element.name + "." + path, value);
    }
};

// "1-5,9" gives the ranges 1 to 5 and 9 to 9. The first dash divides a part, so its beginning
// cannot be written with a minus.
Ranges readRanges(const std::string& text, const Line& line) {
    Ranges ranges;
    for (const auto& part : split(text, ',')) {
        const std::size_t dash = part.find('-');
        const int first = static_cast<int>(evaluate(part.substr(0, dash), line));
        ranges.emplace_back(first, dash == std::string::npos
                                       ? first
                                       : static_cast<int>(evaluate(part.substr(dash + 1), line)));
    }
    return ranges;
}

/// `size` speaks of the drawing's canvas. Nine-slices stretch only between their cuts, so margins stay.
void resize(Element& element, const std::string& text, const Line& line) {
    // A single number keeps the proportions of an ordinary picture: for a canvas of 100 x 50,
    // "200" scales by 2 and 2, but "200,50" by 2 and 1. A nine-slice with one number keeps its
    // height.
    const Item& item = *element.exemplar->item;
    const Rect& box = item.canvas;
    const auto parts = split(text, ',');
    const double width = evaluate(parts[0], line),
                 height = parts.size() > 1 ? evaluate(parts[1], line) : box.height;
    if (item.kind != KitEntry::Kind::nineSlice) {
        element.inner =
            Matrix::scaling(width / box.width, parts.size() > 1 ? height / box.height : width / box.width);
        return;
    }
    // Stretches the ink so that the margins round it keep their width. For a canvas from 0 to 100,
    // ink from 5 to 95 and a wanted length of 190, the scale is (190 - 10) / 90 = 2 and the offset
    // 5 - 10 = -5. The ink then reaches from 5 to 185, again 5 from either end.
    const auto fit = [](double start, double length, double wanted, double ink, double inkLength) {
        const double scale = (wanted - (length - inkLength)) / inkLength;
        return std::pair{scale, start * wanted / length + (ink - start) - ink * scale};
    };
    const auto [scaleX, x] = fit(box.x, box.width, width, item.x, item.width);
    const auto [scaleY, y] = fit(box.y, box.height, height, item.y, item.height);
    element.inner = {scaleX, 0, 0, scaleY, x, y};
}

// Puts a fresh exemplar in place of an earlier one. The reference points into `element`, so it is
// to be filled before the element is moved into a list.
Exemplar& show(Element& element, Exemplar::Kind kind) {
    element.exemplar.emplace().kind = kind;
    return *element.exemplar;
}

// Holds what the bodies of one file share: the key of the composition in work, the kits named so
// far and the finished compositions. It serves for a single run, which moves the result out.
class Compiler {
public:
    Compiler(const fs::path& file, const Library& library)
        : library_(library), file_(file), key_(layoutKey(file, library.root)) {}

    Layout run() {
        Body body = compileBody(readLines(file_, library_.root));
        // Clips were added to the result while the body was compiled, so the composition of the
        // file itself comes last. The kits of the compositions are then joined with those that the
        // file names.
        body.collectContent(result_.content);
        result_.compositions.push_back(std::move(body.composition));
        result_.kits.insert(kits_.begin(), kits_.end());
        for (const Composition& composition : result_.compositions)
            result_.kits.insert(composition.kits.begin(), composition.kits.end());
        return std::move(result_);
    }

private:
    Body compileBody(const std::vector<Line>& lines) {
        Body body;
        // Taken now, as key_ belongs to this body; addClip changes it for a while and puts it
        // back.
        body.composition.key = key_;
        addLines(lines, body, -1);
        linkElements(body.elements);
        // Without "frames" the motions decide. A given number is raised to at least 1, so "frames
        // -3" makes one frame.
        const double last =
            body.frames == 0 ? lastFrameOf(body.elements, body.composition) : std::max(body.frames, 1);
        if (last > mostFrames)
            throw SourceError("content/" + file_.lexically_relative(library_.root).string() +
                              ": has more than " + std::to_string(mostFrames) + " frames");
        writeFrames(body.elements, static_cast<int>(std::lround(last)), body.composition);
        return body;
    }

    // A parent of -1 means none. Header lines inside a group go to the same body as those outside
    // it.
    void addLines(const std::vector<Line>& lines, Body& body, int parent) {
        for (const Line& line : lines)
            if (!readHeader(line, body)) addElement(line, body, parent);
    }

    // Most header words count only with their exact number of words, so that elements can bear the
    // same names: "button" alone is a header, "button pic ok" an element called button.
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
            // The digit tells a label from an element: "label intro 12" marks frame 12, "label
            // text title" is a text.
            body.composition.labels.emplace_back(line.words[1].text,
                                                 static_cast<int>(evaluate(line.words[2].text, line)));
        } else if (word == "kits") {
            readKits(line);
        } else if (word == "window" && line.words.size() == 2) {
            result_.windows.push_back(line.words[1].text);
        } else {
            return false;
        }
        line.endsHere();
        return true;
    }

    // From this line on the kits can be searched, in the order given. They stay so for the rest of
    // the file, even when named inside a clip.
    void readKits(const Line& line) {
        for (std::size_t i = 1; i < line.words.size(); ++i) {
            if (!library_.kits.contains(line.words[i].text))
                line.fail("there is no kit " + line.words[i].text);
            kits_.push_back(line.words[i].text);
        }
    }

    // ---- The kinds of elements ----

    void addElement(const Line& line, Body& body, int parent) {
        const std::string& kind = line.word(1, "what it is (pic, text, clip …)");
        const Element element(line.words[0].text, line, parent);
        // The two signs are used to join names: "." in the paths of the content and "/" in the
        // keys of clips.
        if (element.name.find_first_of("./") != std::string::npos)
            line.fail("names of children have no \".\" and no \"/\"");
        if (kind == "pic") return addPicture(element, body);
        if (kind == "text") return addText(element, body);
        if (kind == "layout") return addLayout(element, body);
        if (kind == "clip") return addClip(element, line.children, 2, body);
        if (kind == "group") return addGroup(element, line.children, 2, body);
        if (kind == "rig") return addRig(element, body);
        // A word that is no built-in kind must be a piece of the styles. The built-in ones are
        // tried first, so a piece cannot replace them.
        addPiece(element, kind, body);
    }

    /// `properties`: where they begin in the element's line.
    Element& add(Element element, std::size_t properties, Body& body) const {
        // Reads the properties while the element is still its own, then moves it into the list.
        // The reference answered holds only until the next element is added, as the list may then
        // move.
        readProperties(*element.line, properties, element);
        return body.elements.emplace_back(std::move(element));
    }

    void addPicture(Element element, Body& body) const {
        const Line& line = *element.line;
        line.endsHere();
        const Item& item = findItem(line.word(2, "the item"), line);
        if (item.kind == KitEntry::Kind::rig)
            line.fail("\"" + line.words[2].text + "\" is a figure: write \"rig\"");
        // Set before the properties are read, because "size" needs the item. The item stays in the
        // library; only its address is kept.
        show(element, Exemplar::Kind::item).item = &item;
        add(std::move(element), 3, body);
    }

    void addText(Element element, Body& body) const {
        const Line& line = *element.line;
        line.endsHere();
        const std::string& name = line.word(2, "the text's style");
        if (!library_.styles.texts.contains(name)) line.fail("there is no text style \"" + name + "\"");
        // Only a quoted word is the text itself, and properties begin after it. Without one the
        // text is empty unless "key" fills it.
        const bool hasWords = line.words.size() > 3 && line.words[3].quoted;
        show(element, Exemplar::Kind::text).style = library_.styles.texts.at(name);
        if (hasWords) element.exemplar->text = line.words[3].text;

        // The checks wait until the properties are read, since these can change the font and a key
        // can supply the words.
        Element& added = add(std::move(element), hasWords ? 4 : 3, body);
        const TextStyle& style = added.exemplar->style;
        if (style.face.empty()) line.fail("a text needs a font");
        checkLetters(added.exemplar->text, style.face, line);
        // Moves the box so that its anchor lies on the element's place: with an anchor of 0.5 a
        // text of 200 x 40 begins at -100,-20.
        added.inner = Matrix::translation(-style.width * style.anchor(), -style.height / 2);
    }

    void addLayout(Element element, Body& body) const {
        const Line& line = *element.line;
        line.endsHere();
        const std::string& link = line.word(2, "the layout");
        if (!fs::exists(fileOf(link))) line.fail("there is no layouts/" + link + ".layout");
        // The layout is only referred to by its key and not compiled here, so a ring of layouts
        // would go unnoticed without this search.
        if (std::set<std::string> seen; leadsHere(link, seen))
            line.fail("the layout contains itself by way of \"" + link + "\"");
        show(element, Exemplar::Kind::composition).composition = "compositions/" + link;
        add(std::move(element), 3, body);
    }

    void addClip(Element element, const std::vector<Line>& lines, std::size_t properties, Body& body) {
        // Clips inside this one extend the key further: "compositions/menu" becomes
        // "compositions/menu/card". It is put back afterwards, or the next clip would seem to lie
        // within this one.
        const std::string outer = std::exchange(key_, key_ + "/" + element.name);
        Body clip = compileBody(lines);
        key_ = outer;
        Exemplar& exemplar = show(element, Exemplar::Kind::composition);
        exemplar.composition = clip.composition.key;
        exemplar.plays = !clip.button;
        if (clip.button) element.content.emplace_back("", "button");
        if (clip.ghost) exemplar.description = "ghost ";
        if (clip.live) exemplar.description += "live " + numberText(clip.composition.fps, 2);
        // Paths from inside the clip are kept with the element, whose own name is put before them
        // when the outer body is collected.
        clip.collectContent(element.content);
        result_.compositions.push_back(std::move(clip.composition));
        // The properties come last, so a "describe" in the element's line replaces the description
        // made above.
        add(std::move(element), properties, body);
    }

    void addGroup(const Element& element, const std::vector<Line>& lines, std::size_t properties,
                  Body& body) {
        // Asked before the group is added, so it is the group's own place.
        const int group = body.nextIndex();
        add(element, properties, body);
        addLines(lines, body, group);
    }

    void addPiece(const Element& element, const std::string& kind, Body& body) {
        const auto define = library_.styles.defines.find(kind);
        if (define == library_.styles.defines.end())
            element.line->fail("\"" + kind +
                               "\" is neither pic, text, layout, clip, group, rig nor a piece of styles/");
        element.line->endsHere();
        std::size_t properties = 2;
        // Kept in a deque, as elements point to their lines and its members stay where they are
        // when more are added. Pieces used inside this one are added while its children are still
        // being read.
        const Line& piece =
            pieces_.emplace_back(library_.styles.expand(define->second, *element.line, properties));
        if (define->second.group) return addGroup(element, piece.children, properties, body);
        addClip(element, piece.children, properties, body);
    }

    /// A line below a figure moves one of its parts, or adds something that may hang on one.
    void addRig(const Element& figure, Body& body) {
        const std::map<std::string, int> joints = addJoints(figure, body);
        for (const Line& child : figure.line->children) {
            // The first word decides: the name of a part gives properties to that joint, any other
            // line makes a new element.
            if (const auto part = joints.find(child.words[0].text); part != joints.end()) {
                child.endsHere();
                // Found by its index each time, because elements added in between may have moved
                // the list.
                readProperties(child, 1, body.elements[static_cast<std::size_t>(part->second)]);
                continue;
            }
            const std::size_t first = body.elements.size();
            addElement(child, body, joints.at(""));
            for (std::size_t i = first; i < body.elements.size(); ++i) {
                Element& added = body.elements[i];
                if (joints.contains(added.inside)) added.parent = joints.at(std::exchange(added.inside, ""));
                // A part is named without its figure here: "behind arm" in the figure "hero"
                // becomes "hero_arm", the form that addJoints gives to pictures.
                if (!added.behind.empty() && joints.contains(added.behind))
                    added.behind = figure.name + "_" + added.behind;
            }
        }
    }

    /// A figure in its drawn pose. Answers its joints by the names of their parts; its own has none.
    std::map<std::string, int> addJoints(const Element& figure, Body& body) const {
        const Line& line = *figure.line;
        const Item& item = findItem(line.word(2, "the figure's item"), line);
        if (item.kind != KitEntry::Kind::rig) line.fail("\"" + item.name + "\" is no figure (rig)");
        // The figure itself comes first, under the empty name, which is also the parent of parts
        // that name none.
        std::map<std::string, int> joints{{"", body.nextIndex()}};
        add(figure, 3, body);
        // A parent must stand before its children in the rig, or its joint is not there yet when
        // it is asked for. Joints show nothing; they only carry the drawn pose as their base.
        for (const auto& part : item.rig.parts) {
            joints[part.name] = body.nextIndex();
            body.elements.emplace_back(figure.name + "." + part.name, line, joints.at(part.parent)).base =
                part.pose;
        }
        // The pictures are the rasters that drawRig called "figure/piece". The item's full name is
        // used, since the line may give just the end of it.
        for (const auto& piece : item.rig.pieces) {
            Element& picture =
                body.elements.emplace_back(figure.name + "_" + piece.name, line, joints.at(piece.part));
            show(picture, Exemplar::Kind::item).item = &findItem(item.name + "/" + piece.name, line);
        }
        return joints;
    }

    // ---- Properties ----

    void readProperties(const Line& line, std::size_t index, Element& element) const {
        // The readers are tried in turn, each moving `index` past what it takes. A text's style
        // comes first, so a word that it knows is never read as a general property.
        const bool text = element.exemplar && element.exemplar->kind == Exemplar::Kind::text;
        while (index < line.words.size()) {
            const Word& word = line.words[index];
            // The values of a property are taken together with it, so a quoted word met here
            // belongs to none.
            if (word.quoted) line.fail("the text \"" + word.text + "\" belongs to no property");
            const bool known = (text && element.exemplar->style.read(line, index)) ||
                               readProperty(line, index, element) ||
                               readMotion(line, index, library_.styles.motions, element.motion);
            if (known) continue;
            const char* owner = text ? "a text" : element.exemplar ? "this" : "a group";
            line.fail("\"" + word.text + "\" is no property of " + owner);
        }
    }

    /// One that does not change with time. What is meant for a window goes to the element's content.
    bool readProperty(const Line& line, std::size_t& index, Element& element) const {
        const std::string& word = line.words[index].text;
        // Steps to the value and answers it; the step after the branches then leaves it behind. An
        // unknown word leaves `index` where it was, so that readMotion can try it.
        const auto next = [&]() -> const std::string& {
            return line.word(++index, ("a value after \"" + word + "\"").c_str());
        };
        std::optional<Exemplar>& shown = element.exemplar;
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
        } else if (word == "key" && shown && shown->kind == Exemplar::Kind::text) {
            setTextKey(element, next(), line);
        } else if (word == "size" && shown && shown->item) {
            resize(element, next(), line);
        } else if (word == "button" || word == "stop") {
            // A group shows nothing itself, so there the word goes to the content alone. "fps"
            // below does the same.
            if (shown) shown->plays = false;
            element.content.emplace_back("", word);
        } else if (word == "fps") {
            const std::string& rate = next();
            if (shown) shown->fps = evaluate(rate, line);
            element.content.emplace_back("", "fps=" + rate);
        } else {
            return false;
        }
        ++index;
        return true;
    }

    void setTextKey(Element& element, const std::string& key, const Line& line) const {
        if (key.empty()) return;  // a piece whose user has given none
        if (!library_.texts.contains(key)) line.fail("texts/en.txt has no \"" + key + "\"");
        // Words written in the layout win over those of the key. The key goes to the content
        // either way.
        if (element.exemplar->text.empty()) element.exemplar->text = library_.texts.at(key);
        element.content.emplace_back("", key);
    }

    // ---- What a layout refers to ----

    /// The layout's own kits come before those that all layouts share.
    const Item& findItem(const std::string& name, const Line& line) const {
        // Gathers similar names from both searches, for the message if neither finds the item.
        std::string near;
        const Item* found = findAmong(kits_, name, line, near);
        if (!found) found = findAmong(library_.styles.kits, name, line, near);
        if (!found) {
            std::string list;
            for (const auto& kit : kits_) list += " " + kit;
            line.fail("no kit of this layout has \"" + name + "\"; kits:" + (list.empty() ? " none" : list) +
                      (near.empty() ? "" : "\n  similar:" + near));
        }
        return *found;
    }

    // An exact name is answered at once. Otherwise a name may be the end of a path: "ok" finds
    // "buttons/ok", but not "book", as a "/" has to stand before it. Two different items with that
    // end are refused rather than chosen by order.
    const Item* findAmong(const std::vector<std::string>& links, const std::string& name, const Line& line,
                          std::string& near) const {
        const Item* found = nullptr;
        for (const std::string& kit : links) {
            if (!library_.kits.contains(kit)) line.fail("there is no kit " + kit);
            for (const Item& item : library_.kits.at(kit)) {
                if (item.name == name) return &item;
                const bool ends = item.name.size() > name.size() && item.name.ends_with(name) &&
                                  item.name[item.name.size() - name.size() - 1] == '/';
                if (ends && found && found->name != item.name)
                    line.fail("\"" + name + "\" may be " + found->name + " or " + item.name);
                if (ends && !found) found = &item;
                // Compares by the last part of the name, so "menu/ok" suggests names that contain
                // "ok". No more are added once the list has 200 characters.
                if (near.size() < 200 &&
                    item.name.find(name.substr(name.rfind('/') + 1)) != std::string::npos)
                    near += "\n    " + item.name;
            }
        }
        return found;
    }

    void checkLetters(const std::string& text, const std::string& face, const Line& line) const {
        const auto font = library_.fonts.find(face);
        if (font == library_.fonts.end()) line.fail("there is no font \"" + face + "\"");
        bool inPlaceholder = false;  // "{0}": the code fills it
        for (const char32_t letter : platform::decodeUtf8(text)) {
            // Opened before the check and closed after it, so the braces themselves need no
            // letters: "Level {0}" asks the font for the letters of "Level" and the space.
            inPlaceholder |= letter == '{';
            if (!inPlaceholder && letter != '\n' && !font->second.contains(letter))
                line.fail("the font " + face + " has no letter " + describeLetter(letter));
            if (letter == '}') inPlaceholder = false;
        }
    }

    fs::path fileOf(const std::string& link) const { return library_.root / "layouts" / (link + ".layout"); }

    /// Whether the layout is the one in work, or shows it through others.
    bool leadsHere(const std::string& link, std::set<std::string>& seen) const {
        // Paths are compared as they are written, so the file has to be given in the form that
        // fileOf builds.
        if (fileOf(link) == file_) return true;
        // Each layout is read once for a search. This also ends it when other layouts form a ring
        // that does not lead here.
        return seen.insert(link).second && fs::exists(fileOf(link)) &&
               anyLeadsHere(readLines(fileOf(link), library_.root), seen);
    }
    // Works on the lines as written, down through their children at any depth.
    bool anyLeadsHere(const std::vector<Line>& lines, std::set<std::string>& seen) const {
        return std::ranges::any_of(lines, [&](const Line& line) {
            const bool shows = line.words.size() > 2 && line.words[1] == "layout";
            return (shows && leadsHere(line.words[2].text, seen)) || anyLeadsHere(line.children, seen);
        });
    }

    // Borrowed: the library must live as long as the compiler, and as long as pointers to its
    // items are used.
    const Library& library_;
    const fs::path file_;
    std::string key_;  // of the composition in work
    std::vector<std::string> kits_;
    std::deque<Line> pieces_;  // elements point to their lines
    Layout result_;
};

}  // namespace

// "layouts/menu/main.layout" below the root becomes "compositions/menu/main", with "/" on all
// platforms. addLayout builds the same form from a link, so the two have to change together.
std::string layoutKey(const fs::path& file, const fs::path& root) {
    return "compositions/" + file.lexically_relative(root / "layouts").replace_extension().generic_string();
}

Layout compileLayout(const fs::path& file, const Library& library) { return Compiler(file, library).run(); }

}  // namespace content
