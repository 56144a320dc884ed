/*
 * Reads lists of SVG drawings into entries and turns each entry into encoded images, a packed
 * binary and a text index that can be read back. Reading expands the braces of a line, so one line
 * may give several entries. Each entry keeps its own rewritten copy of that line, by which
 * mistakes found much later, while drawing, are still reported at their place. Drawing opens the
 * picture with the entry's changes applied and then renders, cuts, poses or repeats it according
 * to its kind. Single bitmaps take the same way in, but are laid over a whole canvas and come out
 * as plain bytes.
 */
#include "content/kit.h"

#include <turbojpeg.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>
#include <sstream>

#include "platform/app/codec.h"
#include "tarvex/framework/render/atlas/rectangle_packer.h"
#include "tarvex/framework/render/datas/hbr_content.h"

namespace content {

namespace {

// The name that readBitmaps puts in front of the lines below a bitmap. By it readOptions knows
// that "at" and "turn" are allowed.
constexpr const char* layerName = "layer";

// Starts at the first word after the pictures. Each branch leaves `index` on the last word it has
// used, and the loop then steps to the next option; a branch that went one word further would
// swallow an option.
void readOptions(KitEntry& entry, std::size_t index) {
    const Line& line = entry.line;
    const auto& words = line.words;
    // Steps to the next word before reading it, so it is to be called once for each value.
    const auto names = [&](const char* what) { return split(line.word(++index, what), ','); };
    for (; index < words.size(); ++index) {
        const std::string& option = words[index].text;
        if (option == "scale") {
            entry.scale = evaluate(line.word(++index, "scale"), line);
            // Written as a negation so that a result that is no number fails as well: any
            // comparison with it is false.
            if (!(entry.scale > 0 && entry.scale < 100))
                line.fail("a scale is more than 0 and less than 100");
        } else if (option == "nine" || option == "three") {
            // Both words give the same kind. "three" still needs its cuts, but cutNineSlice
            // replaces those at the top and bottom.
            entry.kind = KitEntry::Kind::nineSlice;
            entry.threeSlice = option == "three";
            const auto cuts = names("cuts");
            if (cuts.size() != 1 && cuts.size() != 4)
                line.fail("cuts are one number, or LEFT,TOP,RIGHT,BOTTOM");
            // One number serves all four sides: "8" gives 8, 8, 8, 8, while "8,4,8,6" is taken in
            // the order left, top, right, bottom.
            for (std::size_t i = 0; i < 4; ++i)
                entry.cuts[i] = evaluate(cuts[cuts.size() == 1 ? 0 : i], line);
        } else if (option == "without") {
            entry.without = names("groups to leave out");
        } else if (option == "recolor") {
            // Looks one word ahead instead of moving on, so the first word without "#" is left for
            // the outer loop. "recolor #111=#222 #333=#444 asleep" gives two pairs, and "asleep"
            // is then read as an option.
            while (index + 1 < words.size() && words[index + 1].text.starts_with('#')) {
                const auto pair = split(words[++index].text, '=');
                if (pair.size() != 2) line.fail("a new colour is written as #old=#new");
                entry.recolors.emplace_back(pair[0], pair[1]);
            }
        } else if (option == "asleep") {
            entry.asleep = true;
        } else if (option == "contour") {
            entry.contour = evaluate(line.word(++index, "the share of the width"), line);
        } else if (option == "origin") {
            const auto point = names("origin");
            if (point.size() != 2) line.fail("an origin is written as X,Y");
            entry.originX = evaluate(point[0], line), entry.originY = evaluate(point[1], line);
        } else if (option == "at" && entry.name == layerName) {
            // In an entry that is no layer the condition is false, and the word ends up as an
            // unknown option.
            const auto point = names("place");
            if (point.size() != 2) line.fail("a place is written as X,Y");
            entry.x = evaluate(point[0], line), entry.y = evaluate(point[1], line);
        } else if (option == "turn" && entry.name == layerName) {
            entry.turn = evaluate(line.word(++index, "angle"), line);
        } else if (option == "jpeg") {
            // The fraction is cut off before the check: 0.9 becomes 0 and is refused. A 0 must not
            // pass, since encode takes it to mean PNG.
            entry.jpeg = static_cast<int>(evaluate(line.word(++index, "quality"), line));
            if (entry.jpeg < 1 || entry.jpeg > 100) line.fail("the quality is from 1 to 100");
        } else if (option == "sequence") {
            entry.kind = KitEntry::Kind::sequence;
        } else if (option == "rig") {
            entry.kind = KitEntry::Kind::rig;
            // The names of the parts may be missing, but a word that follows is always taken for
            // them. A "rig" without parts therefore has to be the last option.
            if (index + 1 < words.size()) entry.parts = names("parts");
        } else {
            line.fail("unknown option \"" + option + "\"");
        }
    }
}

/// "file.svg", "file.svg#group" or "file.svg@group"; without a file the former one is meant, "*3" repeats.
void addSource(const std::string& word, const fs::path& root, KitEntry& entry, Kit& kit) {
    // In "a.svg#hat*3" the mark is at 5 and the star at 9, so the group is the 9 - 5 - 1 = 3
    // letters from 6 on: "hat".
    const std::size_t mark = word.find_first_of("#@"), star = word.rfind('*');
    // A word that begins with its mark borrows the file of the source before it, so the first
    // source of an entry has to name one.
    if (mark == 0 && entry.sources.empty()) entry.line.fail("a group without its picture");
    KitEntry::Source source;
    source.file = mark == 0 ? entry.sources.back().file : word.substr(0, mark);
    if (mark != std::string::npos) {
        // Without a star the length stays npos, which takes the rest of the word.
        source.group = word.substr(mark + 1, star == std::string::npos ? star : star - mark - 1);
        source.alone = word[mark] == '@';
    }
    const fs::path path = root / "pictures" / source.file;
    if (!fs::exists(path)) entry.line.fail("there is no pictures/" + source.file);
    // A picture used by many entries is listed once.
    if (std::ranges::find(kit.files, path) == kit.files.end()) kit.files.push_back(path);
    // Text that is no number counts as 0 and is raised to 1, so a source is added at least once.
    // The copies are equal, and drawSequence draws them a single time.
    const int times = star == std::string::npos ? 1 : std::atoi(word.c_str() + star + 1);
    entry.sources.insert(entry.sources.end(), static_cast<std::size_t>(std::max(times, 1)), source);
}

// The alternatives chosen for the name are put into the name and into the words of the entry's own
// line before pictures and options are read from it. This way one line with braces can give each
// of its items another picture or other options.
KitEntry readEntry(const Line& line, const Expansion& name, const fs::path& root, Kit& kit) {
    KitEntry entry;
    entry.name = insertChosen(name.text, name.chosen);
    entry.line = line;
    entry.line.rewrite([&](std::string word) { return insertChosen(std::move(word), name.chosen); });
    std::size_t index = 2;
    // Counts the words of the line as written but reads the rewritten ones, so rewriting has to
    // keep their number.
    for (; index < line.words.size(); ++index) {
        const std::string& word = entry.line.words[index].text;
        // The first word that has no mark and does not end in ".svg" begins the options. Colours
        // with "#" are not mistaken for pictures, because the word "recolor" before them has
        // already ended the loop.
        if (word.find_first_of("#@") == std::string::npos && !word.ends_with(".svg")) break;
        for (const Expansion& source : expandBraces(word)) addSource(source.text, root, entry, kit);
    }
    if (entry.sources.empty()) line.fail("expected a picture after \"=\"");
    // Set before the options are read, so that one of them, such as "rig", can still choose
    // another kind.
    if (entry.sources.size() > 1 || !line.children.empty()) entry.kind = KitEntry::Kind::sequence;
    readOptions(entry, index);
    return entry;
}

// Names are unique in the whole kit, across included files too, because they all add to the same
// `kit`. Two alternatives of one line that come to the same name are refused as well.
void addEntries(const Line& line, const fs::path& root, Kit& kit) {
    if (line.words.size() < 3 || line.words[1] != "=") line.fail("expected: item/path = picture.svg");
    for (const Expansion& name : expandBraces(line.words[0].text)) {
        KitEntry entry = readEntry(line, name, root, kit);
        const auto same = std::ranges::find(kit.entries, entry.name, &KitEntry::name);
        if (same != kit.entries.end())
            line.fail("\"" + entry.name + "\" is already in " + same->line.file + ":" +
                      std::to_string(same->line.number));
        kit.entries.push_back(std::move(entry));
    }
}

void readEntries(const fs::path& file, const fs::path& root, Kit& kit) {
    // Recorded before its lines are read: files that include each other then find the path already
    // listed, and the recursion ends.
    kit.files.push_back(file);
    for (const Line& line : readLines(file, root)) {
        if (line.words[0] != "include") {
            addEntries(line, root, kit);
            continue;
        }
        // The path counts from the folder of the file that includes it, not from the root.
        const fs::path other = file.parent_path() / line.word(1, "the file to include");
        line.endsAt(2);
        if (!fs::exists(other)) line.fail("there is no " + other.lexically_relative(root).string());
        if (std::find(kit.files.begin(), kit.files.end(), other) == kit.files.end())
            readEntries(other, root, kit);
    }
}

std::string encodeJpeg(const Picture& picture, int quality) {
    // The row length of 0 tells the library that rows follow each other without gaps. The fourth
    // byte of a pixel, its alpha, is ignored, and 4:4:4 keeps the colours at full resolution.
    const tjhandle encoder = tjInitCompress();
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    tjCompress2(encoder, reinterpret_cast<const unsigned char*>(picture.pixels.data()), picture.width, 0,
                picture.height, TJPF_BGRX, &bytes, &size, TJSAMP_444, quality, 0);
    // The buffer belongs to the library, which allocated it as `bytes` was null; it is copied
    // before tjFree gives it back.
    std::string result(reinterpret_cast<char*>(bytes), size);
    tjFree(bytes);
    tjDestroy(encoder);
    return result;
}

// Checks the size here because the name and the line are still known. The limit of 2044 and the 4
// points that sheetFill adds to a side make 2048, the side of the sheet.
Raster::Image encode(const Picture& picture, const KitEntry& entry) {
    if (picture.width > largestPicture || picture.height > largestPicture)
        entry.line.fail("\"" + entry.name + "\" is " + std::to_string(picture.width) + " x " +
                        std::to_string(picture.height) + "; a picture has at most 2044 points a side");
    return {picture.width, picture.height, picture.x, picture.y,
            entry.jpeg ? encodeJpeg(picture, entry.jpeg)
                       : encodePng(picture.pixels.data(), picture.width, picture.height, picture.width)};
}

/// What a drawing lacks is a mistake of the line that asks for it.
void inLine(const Line& line, const std::function<void()>& work) {
    // Turns only a SourceError into a failure of the line; other exceptions pass through
    // unchanged.
    try {
        work();
    } catch (const SourceError& error) {
        line.fail(error.what());
    }
}

Drawing open(const KitEntry& entry, const KitEntry::Source& source, const fs::path& root) {
    Drawing drawing(readFile(root / "pictures" / source.file), "content/pictures/" + source.file);
    // The old colours are named as the file has them, so they are replaced before draining changes
    // them.
    for (const auto& [from, to] : entry.recolors) drawing.recolor(from, to);
    if (entry.asleep) drawing.drain();
    if (entry.contour != 1) drawing.scaleContours(entry.contour);
    // Groups are looked up within inLine, so a failure there is reported at the entry's line.
    // "hat+scarf" after "#" is split into two groups that are shown together; without a group only
    // those under `without` are hidden.
    inLine(entry.line, [&] {
        drawing.hide(entry.without);
        if (source.alone)
            drawing.showAlone(source.group);
        else if (!source.group.empty())
            drawing.showOnly(split(source.group, '+'));
    });
    return drawing;
}

// Scales the place as well as the size: 30 x 40 at 10,20 becomes 15 x 20 at 5,10 for a scale of
// 0.5.
Rect scaled(const Rect& box, double scale) {
    return {box.x * scale, box.y * scale, box.width * scale, box.height * scale};
}

// Cuts are given from the edges of the canvas, but the cells are cut from the rendered picture,
// which may begin and end elsewhere. Both are therefore compared in the same coordinates, from
// which rasterize and paint have already taken the origin.
void cutNineSlice(const Picture& picture, const KitEntry& entry, Raster& raster) {
    raster.item.x = picture.x, raster.item.y = picture.y;
    raster.item.width = picture.width, raster.item.height = picture.height;
    const Rect& canvas = raster.item.canvas;
    auto& [left, top, right, bottom] = raster.item.edges;
    const auto whole = [](double value) { return static_cast<int>(std::lround(value)); };
    // With a canvas from 0 to 100, a picture from 4 to 94 and cuts of 20 at scale 1, left is 20 -
    // 4 = 16, right is 94 - 80 = 14, and 60 remain for the middle.
    left = whole(canvas.x + entry.cuts[0] * entry.scale) - picture.x;
    right = picture.x + picture.width - whole(canvas.x + canvas.width - entry.cuts[2] * entry.scale);
    top = whole(canvas.y + entry.cuts[1] * entry.scale) - picture.y;
    bottom = picture.y + picture.height - whole(canvas.y + canvas.height - entry.cuts[3] * entry.scale);
    // Splits the height round a single row: 20 points give 10 above, 1 in the centre and 9 below.
    // The picture must be at least 3 points high, or the check below refuses it.
    if (entry.threeSlice) top = picture.height / 2, bottom = picture.height - top - 1;
    const int middle = picture.width - left - right, centre = picture.height - top - bottom;
    // A cut outside the picture makes a cell zero or negative, and such a cell cannot be encoded.
    if (std::min({left, top, right, bottom, middle, centre}) < 1)
        entry.line.fail("the cuts of \"" + entry.name + "\" leave an empty cell: its ink is " +
                        std::to_string(picture.width) + " x " + std::to_string(picture.height));
    const int x1 = left, x2 = left + middle, y1 = top, y2 = top + centre;
    // Corners clockwise from the top left, then the sides clockwise from the top, then the centre.
    // The images are written in this order and carry no place of their own, so it is part of the
    // format.
    const std::array<std::array<int, 4>, 9> cells{{{0, 0, left, top},
                                                   {x2, 0, right, top},
                                                   {x2, y2, right, bottom},
                                                   {0, y2, left, bottom},
                                                   {x1, 0, middle, top},
                                                   {x2, y1, right, centre},
                                                   {x1, y2, middle, bottom},
                                                   {0, y1, left, centre},
                                                   {x1, y1, middle, centre}}};
    // The whole picture's width is passed as the stride, so that encodePng skips the neighbouring
    // cells in each row.
    for (const auto& [x, y, width, height] : cells)
        raster.images.push_back(
            {width, height, 0, 0,
             encodePng(picture.pixels.data() + y * picture.width + x, width, height, picture.width)});
}

// Lays `ink` over `ground` by their places and changes only the points they share. Colours must
// already be multiplied by their alpha: no channel is then larger than alpha, and the sums below
// cannot carry into the next byte.
void layOver(Picture& ground, const Picture& ink) {
    const int left = ink.x - ground.x, top = ink.y - ground.y;
    // Starts inside the ink where it begins before the ground: with `left` at -5, x runs from 5,
    // which is column 0 of the ground.
    for (int y = std::max(0, -top); y < ink.height && y + top < ground.height; ++y) {
        for (int x = std::max(0, -left); x < ink.width && x + left < ground.width; ++x) {
            uint32_t& below = ground.pixels[static_cast<std::size_t>((y + top) * ground.width + x + left)];
            uint32_t mixed = ink.pixels[static_cast<std::size_t>(y * ink.width + x)];
            // For ink 0x80808080 over opaque white, 255 - 128 = 127 shines through; each channel
            // gets 128 + 127 = 255, so white stays white.
            const uint32_t through = 255 - (mixed >> 24);
            for (int shift = 0; shift < 32; shift += 8)
                mixed += ((below >> shift & 255) * through + 127) / 255 << shift;
            below = mixed;
        }
    }
}

// Moves the place of the picture, not its points. The origin is scaled first: 10.5 at scale 2
// moves it by 21. Callers clip only a drawing shown as a whole; groups, pieces and moving frames
// are rendered unclipped.
Picture paint(const Drawing& drawing, const KitEntry& entry, bool clip) {
    Picture picture = drawing.render(entry.scale, clip);
    picture.x -= static_cast<int>(std::lround(entry.originX * entry.scale));
    picture.y -= static_cast<int>(std::lround(entry.originY * entry.scale));
    return picture;
}

// Each piece becomes a raster of its own called "figure/piece", the name by which a layout finds
// it. The last raster has no images and carries the rig itself.
std::vector<Raster> drawRig(const Drawing& first, const KitEntry& entry, Raster raster) {
    inLine(entry.line, [&] { raster.item.rig = first.rig(entry.parts); });
    // Only the offsets of a pose are lengths. At scale 0.5 an offset of 40 becomes 20, while the
    // turning and stretching in the other four numbers stay as they are.
    for (auto& part : raster.item.rig.parts) part.pose.tx *= entry.scale, part.pose.ty *= entry.scale;
    std::vector<Raster> all;
    for (const auto& piece : raster.item.rig.pieces) {
        // A fresh copy for each piece, since showPiece changes the drawing.
        Drawing drawing = first;
        drawing.showPiece(raster.item.rig, piece.name);
        Raster one;
        one.item.name = entry.name + "/" + piece.name;
        one.item.canvas = raster.item.canvas;
        one.images.push_back(encode(paint(drawing, entry, false), entry));
        all.push_back(std::move(one));
    }
    // Moved last, because the loop above still reads its rig and canvas.
    all.push_back(std::move(raster));
    return all;
}

/// A sequence that moves the groups of one drawing.
void drawMoves(const Drawing& first, const KitEntry& entry, const NamedMotions& motions, Raster& raster) {
    int frames = 0;
    // Points to lines inside `entry`, which outlives the drawing of the frames. The line is kept
    // so that a group that cannot be posed is reported where it was written.
    std::vector<std::pair<const Line*, Motion>> moves;
    for (const Line& line : entry.line.children) {
        if (line.words[0] == "frames") {
            frames = static_cast<int>(evaluate(line.word(1, "their number"), line));
            line.endsAt(2);
            continue;
        }
        line.endsHere();
        Motion motion;
        // readMotion moves `index` past what it reads, so the loop has no step of its own.
        for (std::size_t index = 1; index < line.words.size();)
            if (!readMotion(line, index, motions, motion))
                line.fail("\"" + line.words[index].text + "\" is no property");
        moves.emplace_back(&line, std::move(motion));
    }
    if (frames < 1) entry.line.fail("a moving sequence says how many \"frames\" it has");
    // Frames count from 1. Each starts from a copy of the unmoved drawing, so poses do not add up
    // from frame to frame.
    for (int frame = 1; frame <= frames; ++frame) {
        Drawing drawing = first;
        for (const auto& [line, motion] : moves) {
            const Pose pose = motion.at(frame);
            inLine(*line, [&] { drawing.pose(line->words[0].text, pose.matrix, pose.alpha); });
        }
        raster.images.push_back(encode(paint(drawing, entry, false), entry));
    }
}

/// A sequence of several drawings; one that comes again is drawn once.
void drawSequence(const KitEntry& entry, const fs::path& root, Raster& raster) {
    for (const KitEntry::Source& source : entry.sources) {
        // The place of the first equal source. One image was added for each source before this
        // one, so a place below their number means it is already drawn: for a, b, a the third
        // finds 0, less than 2, and copies the first image.
        const auto first =
            static_cast<std::size_t>(std::ranges::find(entry.sources, source) - entry.sources.begin());
        raster.images.push_back(
            first < raster.images.size()
                ? raster.images[first]
                : encode(paint(open(entry, source, root), entry, source.group.empty()), entry));
    }
}

}  // namespace

// The link is the path below the root without its extension. Names are checked after reading, so
// included files are covered too; "$" is refused because writeKit puts it in place of "/".
Kit readKit(const fs::path& file, const fs::path& root) {
    Kit kit;
    kit.link = file.lexically_relative(root).replace_extension().generic_string();
    readEntries(file, root, kit);
    for (const KitEntry& entry : kit.entries)
        if (entry.name.find_first_of(".$") != std::string::npos)
            entry.line.fail("\"" + entry.name + "\": item names have no \".\" and no \"$\"");
    return kit;
}

// Lines below a bitmap are its layers. They make readEntry call the entry a sequence, but
// drawBitmap does not look at the kind.
Kit readBitmaps(const std::vector<Line>& lines, const fs::path& root) {
    Kit kit;
    for (const Line& line : lines) addEntries(line, root, kit);
    for (KitEntry& entry : kit.entries) {
        for (Line line : entry.line.children) {
            // "hat.svg at 3,4" becomes "layer = hat.svg at 3,4" and can be read like any other
            // entry. The line is a copy, so the entry keeps its own unchanged.
            line.words.insert(line.words.begin(), {Word{layerName}, Word{"="}});
            // A new kit for each layer, as a second "layer" in the same one would be refused as a
            // duplicate name.
            Kit layer;
            addEntries(line, root, layer);
            entry.layers.push_back(std::move(layer.entries.front()));
        }
    }
    return kit;
}

// The result has the size of the scaled viewBox, however little of it is drawn on, so empty
// margins stay.
std::string drawBitmap(const KitEntry& entry, const fs::path& root) {
    const Drawing drawing = open(entry, entry.sources[0], root);
    const Rect box = scaled(drawing.viewBox(), entry.scale);
    Picture whole{static_cast<int>(std::lround(box.width)),
                  static_cast<int>(std::lround(box.height)),
                  static_cast<int>(std::floor(box.x)),
                  static_cast<int>(std::floor(box.y)),
                  {}};
    // New points are 0, which is fully transparent.
    whole.pixels.resize(static_cast<std::size_t>(whole.width) * static_cast<std::size_t>(whole.height));
    layOver(whole, drawing.render(entry.scale, true));
    for (const KitEntry& layer : entry.layers) {
        Drawing above = open(layer, layer.sources[0], root);
        // The layer's own scale goes into the matrix and the bitmap's into render: a layer of 0.5
        // on a bitmap of 2 is drawn at 1.
        above.move(Matrix::translation(layer.x, layer.y) * Matrix::rotation(layer.turn) *
                   Matrix::scaling(layer.scale, layer.scale));
        layOver(whole, above.render(entry.scale, false));
    }
    return encode(whole, entry).bytes;
}

std::vector<Raster> rasterize(const KitEntry& entry, const fs::path& root, const NamedMotions& motions) {
    const Drawing first = open(entry, entry.sources[0], root);
    Raster raster;
    raster.item.name = entry.name;
    raster.item.kind = entry.kind;
    raster.item.canvas = scaled(first.viewBox(), entry.scale);
    // The canvas is moved by the same origin as the pictures in paint, so that the two still fit
    // together; here nothing is rounded.
    raster.item.canvas.x -= entry.originX * entry.scale;
    raster.item.canvas.y -= entry.originY * entry.scale;

    const bool whole = entry.sources[0].group.empty();
    // A rig goes first, since it alone answers with several rasters. Lines below an entry come
    // next, before the kind is asked.
    if (entry.kind == KitEntry::Kind::rig) return drawRig(first, entry, std::move(raster));
    if (!entry.line.children.empty())
        drawMoves(first, entry, motions, raster);
    else if (entry.kind == KitEntry::Kind::sequence)
        drawSequence(entry, root, raster);
    else if (entry.kind == KitEntry::Kind::nineSlice)
        cutNineSlice(paint(first, entry, whole), entry, raster);
    else
        raster.images.push_back(encode(paint(first, entry, whole), entry));
    return {std::move(raster)};
}

// Swaps red and blue for the bitmap: 0xff102030 becomes 0xff302010. The stride counts points, not
// bytes, and is larger than the width when a cell is cut from a picture.
std::string encodePng(const uint32_t* pixels, int width, int height, int stride) {
    platform::Bitmap bitmap(width, height);
    for (int y = 0; y < height; ++y)
        std::transform(pixels + y * stride, pixels + y * stride + width, bitmap.row(y),
                       [](uint32_t p) { return (p & 0xff00ff00) | (p & 255) << 16 | (p >> 16 & 255); });
    return std::string(platform::textOf(platform::encodePng(bitmap)));
}

// Leaves out the raster that describes a rig, as it has no images; its pieces go in as ordinary
// pictures.
std::string writeKit(const std::vector<Raster>& rasters) {
    tarvex::HbrContent kit;
    for (const Raster& raster : rasters) {
        const Item& item = raster.item;
        if (item.kind == KitEntry::Kind::rig) continue;
        tarvex::HbrContent::Item entry;
        entry.name = replaceAll(item.name, "/", "$");
        if (item.kind == KitEntry::Kind::sequence) entry.kind = tarvex::HbrContent::Kind::sequence;
        if (item.kind == KitEntry::Kind::nineSlice) {
            const auto [left, top, right, bottom] = item.edges;
            entry.kind = tarvex::HbrContent::Kind::nineSlice;
            entry.leftWidth = entry.gridX = left, entry.topHeight = entry.gridY = top;
            entry.rightWidth = right, entry.bottomHeight = bottom;
            entry.scaleXOffset = item.x, entry.scaleYOffset = item.y;
            // What the edges leave is the part that stretches: a width of 90 with 16 and 14 gives
            // 60.
            entry.gridWidth = item.width - left - right, entry.gridHeight = item.height - top - bottom;
        }
        kit.addItem(std::move(entry));
        // addImage names no item, so the images have to follow their own item directly and in
        // order.
        for (const auto& image : raster.images)
            kit.addImage({image.width, image.height, image.x, image.y}, platform::bytesOf(image.bytes));
    }
    // The pictures are compressed one by one, so that the game can unpack them side by side; packing them a
    // second time would only cost time.
    return std::string(platform::textOf(platform::deflateRaw(kit.write(), 0)));
}

// Writes an "item" line, followed by the sizes, pieces and parts that belong to it. Words are
// divided by spaces, so names must not contain any. readIndex depends on the order of the fields.
std::string writeIndex(const std::vector<Raster>& rasters) {
    std::ostringstream out;
    out.precision(10);
    // Views of the bytes inside `rasters`, without copies. An image that comes again anywhere in
    // the kit gets no second size, so an item may have fewer sizes than frames.
    std::set<std::string_view> drawn;
    for (const Raster& raster : rasters) {
        const Item& item = raster.item;
        const Rect& box = item.canvas;
        out << "item " << item.name << ' ' << static_cast<int>(item.kind) << ' ' << raster.images.size();
        // The images of a nine-slice are its cells, so its place and size come from the item, as
        // they do for a rig, which has no images.
        const bool plain = item.kind != KitEntry::Kind::nineSlice && !raster.images.empty();
        for (const int value : plain ? std::array{raster.images[0].x, raster.images[0].y,
                                                  raster.images[0].width, raster.images[0].height}
                                     : std::array{item.x, item.y, item.width, item.height})
            out << ' ' << value;
        out << ' ' << box.x << ' ' << box.y << ' ' << box.width << ' ' << box.height;
        for (const int edge : item.edges) out << ' ' << edge;
        out << '\n';
        for (const auto& image : raster.images)
            if (drawn.insert(image.bytes).second)
                out << "size " << image.width << ' ' << image.height << '\n';
        // The "/" keeps the word from being empty when there is no part; an empty word would
        // vanish in reading and shift the ones after it.
        for (const auto& piece : item.rig.pieces) out << "piece " << piece.name << " /" << piece.part << '\n';
        for (const auto& [name, parent, m] : item.rig.parts)
            out << "part " << name << " /" << parent << ' ' << m.a << ' ' << m.b << ' ' << m.c << ' ' << m.d
                << ' ' << m.tx << ' ' << m.ty << '\n';
    }
    return out.str();
}

// The counterpart of writeIndex. Sizes, pieces and parts go to the latest item, so an "item" line
// has to come before them. The kit's name is not in the text and is handed in.
std::vector<Item> readIndex(const std::string& text, const std::string& kit) {
    std::vector<Item> items;
    std::istringstream in(text);
    std::string word;
    while (in >> word) {
        if (word == "item") {
            Item item;
            item.kit = kit;
            int kind = 0;
            in >> item.name >> kind >> item.frames >> item.x >> item.y >> item.width >> item.height;
            in >> item.canvas.x >> item.canvas.y >> item.canvas.width >> item.canvas.height;
            for (int& edge : item.edges) in >> edge;
            // The kind is stored as its number, so a new order of the enum would change the
            // meaning of an index already written.
            item.kind = static_cast<KitEntry::Kind>(kind);
            items.push_back(std::move(item));
        } else if (word == "size") {
            auto& [width, height] = items.back().sizes.emplace_back();
            in >> width >> height;
        } else if (word == "piece") {
            Drawing::Piece piece;
            in >> piece.name >> piece.part;
            // Takes off the "/" that writeIndex put in front.
            piece.part.erase(0, 1);
            items.back().rig.pieces.push_back(std::move(piece));
        } else if (word == "part") {
            Drawing::Part part;
            Matrix& m = part.pose;
            in >> part.name >> part.parent >> m.a >> m.b >> m.c >> m.d >> m.tx >> m.ty;
            part.parent.erase(0, 1);
            items.back().rig.parts.push_back(std::move(part));
        }
    }
    return items;
}

double sheetFill(const std::vector<const Item*>& items) {
    tarvex::RectanglePacker packer(2048, 2048);
    double area = 0;
    for (const Item* item : items) {
        for (const auto& [width, height] : item->sizes) {
            // Each image takes 4 points more in both directions: one of 1020 x 1020 needs 1024 x
            // 1024, a quarter of the sheet.
            packer.insertRectangle(width + 4, height + 4, item->name);
            area += (width + 4.0) * (height + 4.0);
        }
    }
    packer.optimalPack();
    const double fill = area / (2048.0 * 2048);
    // Rectangles may fail to fit although their area would. The answer is then at least 1.01, so
    // callers can rely on "more than 1" alone.
    return packer.allPlaced() ? fill : std::max(fill, 1.01);
}

}  // namespace content
