/*
 * Writes a composition as JSON text: a table of children keyed by name, then the frames, whose
 * states point back to those names, then the labels if there are some. Composition::json drives
 * the helpers, which append to one stream. It keeps the matrix text last written for a child,
 * which writeState compares against, so frames must be written in order.
 */
#include "content/composition.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace content {

namespace {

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

// The factors keep four decimals because coordinates are multiplied by them; the shift keeps two.
// A change lost in this rounding also counts as no change in writeState.
std::string matrixText(const Matrix& m) {
    std::string text = "[";
    for (const double value : {m.a, m.b, m.c, m.d}) text += numberText(value, 4) + ",";
    return text + numberText(m.tx, 2) + "," + numberText(m.ty, 2) + "]";
}

void writeExemplar(std::ostream& out, const Exemplar& e, std::size_t depth) {
    out << quoteJson(e.name) << ":{\"i\":" << depth;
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

void writeTint(std::ostream& out, const Exemplar& e, Tint tint) {
    // Pictures are multiplied by their tint, so the amount goes into the colour.
    if (e.item && e.item->kind != KitEntry::Kind::nineSlice) {
        // Blends from white towards the tint by the amount: 55 at 50 percent gives 255 - 200 * 50
        // / 100 = 155, and amount 0 gives 255, which leaves a picture as it is. The result stays
        // at 1 or above. tint is a copy, so the pose keeps its values.
        for (double* channel : {&tint.red, &tint.green, &tint.blue})
            *channel = std::max(1.0, 255 - (255 - *channel) * tint.amount / 100);
        tint.amount = 100;
    }
    out << ",\"r\":" << std::lround(tint.red) << ",\"g\":" << std::lround(tint.green)
        << ",\"b\":" << std::lround(tint.blue) << ",\"ta\":" << numberText(tint.amount, 1);
}

/// `formerMatrix`: what was last written for this child. One that has not changed is written as 0.
void writeState(std::ostream& out, const Exemplar& e, const Pose& pose, std::string& formerMatrix) {
    std::string matrix = matrixText(pose.matrix);
    out << "{\"e\":" << quoteJson(e.name) << ",\"m\":" << (matrix == formerMatrix ? "0" : matrix);
    formerMatrix = std::move(matrix);
    // From .9995 on, the percentage would round to 100, so it is left out.
    if (pose.alpha < .9995) out << ",\"a\":" << numberText(pose.alpha * 100, 1);
    if (pose.tint) writeTint(out, e, *pose.tint);
    out << '}';
}

}  // namespace

std::string numberText(double value, int digits) {
    char text[40];
    std::snprintf(text, sizeof text, "%.*f", digits, value);
    std::string result = text;
    // Without a point the zeros count: 100 at no digits must not shrink to 1. With one, 2.50
    // becomes 2.5 and 3.00 becomes 3.
    if (result.find('.') != std::string::npos) {
        result.erase(result.find_last_not_of('0') + 1);
        if (result.back() == '.') result.pop_back();
    }
    // A small negative such as -0.001 at two digits has become -0 by now.
    return result == "-0" ? "0" : result;
}

std::string Composition::json() const {
    std::ostringstream out;
    out << "{\"key\":" << quoteJson(key) << ",\"version\":\"1.1.2\",\"exemplars\":{";
    for (std::size_t i = 0; i < exemplars.size(); ++i) {
        out << (i ? ",\n" : "\n");
        // exemplars run back to front, so of three the backmost gets 2 and the front one 0.
        writeExemplar(out, exemplars[i], exemplars.size() - 1 - i);
    }
    out << "},\"frames\":[";
    // The slots start empty, so a child's first matrix is written in full. A child absent from
    // some frames keeps its slot: a later 0 means its last written matrix, not the previous
    // frame's.
    std::vector<std::string> matrices(exemplars.size());
    for (std::size_t f = 0; f < frames.size(); ++f) {
        out << (f ? "," : "") << "\n{\"c\":[";
        for (std::size_t i = 0; i < frames[f].size(); ++i) {
            const auto child = static_cast<std::size_t>(frames[f][i].exemplar);
            out << (i ? "," : "");
            writeState(out, exemplars[child], frames[f][i].pose, matrices[child]);
        }
        out << "]}";
    }
    out << "]";
    if (!labels.empty()) {
        out << ",\"labels\":{";
        for (std::size_t i = 0; i < labels.size(); ++i)
            out << (i ? "," : "") << quoteJson(labels[i].first) << ':' << labels[i].second;
        out << '}';
    }
    out << "}\n";
    return out.str();
}

}  // namespace content
