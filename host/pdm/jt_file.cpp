// The file is a row of segments: first the scene graph, which names the shapes, then each shape; a table at the end
// tells where they are. All numbers are little-endian and unpadded.
#include "host/pdm/jt_file.h"
#include "host/math/box_tree.h"
#include "host/math/unit.h"
#include "host/system/error.h"
#include "host/system/files.h"
#include "host/system/utf8.h"
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <fstream>

namespace KYR::JT {
namespace {
using Guid = std::array<std::uint8_t, 16>;

constexpr Guid guid(std::uint32_t a, std::uint16_t b, std::uint16_t c, std::array<std::uint8_t, 8> d) {
    Guid g{};
    for (int i = 0; i < 4; ++i) g[static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(a >> 8 * i);
    for (int i = 0; i < 2; ++i) {
        g[static_cast<std::size_t>(4 + i)] = static_cast<std::uint8_t>(b >> 8 * i);
        g[static_cast<std::size_t>(6 + i)] = static_cast<std::uint8_t>(c >> 8 * i);
    }
    std::copy(d.begin(), d.end(), g.begin() + 8);
    return g;
}
constexpr Guid scene_class(std::uint32_t a) {
    return guid(a, 0x2ac8, 0x11d1, {0x9b, 0x6b, 0, 0x80, 0xc7, 0xbb, 0x59, 0x97});
}
constexpr Guid partition = scene_class(0x10dd103e), triangle_node = scene_class(0x10dd1077),
               line_node = scene_class(0x10dd1046), text_atom = scene_class(0x10dd106e),
               triangle_data = scene_class(0x10dd10ab), line_data = scene_class(0x10dd10a1);
constexpr Guid part_node = guid(0xce357244, 0x38fb, 0x11d1, {0xa5, 6, 0, 0x60, 0x97, 0xbd, 0xc6, 0xe1});
constexpr Guid late_atom = guid(0xe0b05be5, 0xfbbd, 0x11d1, {0xa3, 0xa7, 0, 0xaa, 0, 0xd1, 9, 0x54});
constexpr Guid end_mark = guid(0xffffffff, 0xffff, 0xffff, {255, 255, 255, 255, 255, 255, 255, 255});

enum Segment : std::int32_t { scene_graph = 1, shape = 6 };
Guid segment_id(std::size_t n) { // unique within the file
    const auto low = static_cast<std::uint32_t>(n);
    return guid(low, 0x4a54, 0x0801, {1, 2, 3, 4, 5, 6, 7, 8});
}

constexpr std::size_t contents_at = 85, header_size = 105, segment_head = 24, element_head = 21;

// ---- writing ----------------------------------------------------------------------------------------------------

struct Writer {
    std::string bytes;
    template <class T> Writer& raw(T v) {
        bytes.append(reinterpret_cast<const char*>(&v), sizeof v);
        return *this;
    }
    Writer& i(std::int64_t v) { return raw(static_cast<std::int32_t>(v)); }
    Writer& s(std::int16_t v) { return raw(v); }
    Writer& f(double v) { return raw(static_cast<float>(v)); }
    Writer& at(const Point3& p) { return f(p.x).f(p.y).f(p.z); }
    Writer& b(std::size_t count, std::uint8_t v = 0) {
        bytes.append(count, static_cast<char>(v));
        return *this;
    }
    Writer& id(const Guid& g) { return raw(g); }
    Writer& text(const std::string& t) { // UTF-16
        std::u16string units;
        for (std::size_t at = 0; at < t.size();) {
            const char32_t c = Utf8::next(t, at);
            if (c == Utf8::invalid)
                units += u'?';
            else if (c < 0x10000)
                units += static_cast<char16_t>(c);
            else
                (units += static_cast<char16_t>(0xD800 + ((c - 0x10000) >> 10))) +=
                    static_cast<char16_t>(0xDC00 + (c & 0x3FF));
        }
        i(static_cast<std::int64_t>(units.size()));
        for (const char16_t u : units) raw(u);
        return *this;
    }
    Writer& element(const Guid& type, std::uint8_t base, const Writer& data) {
        i(static_cast<std::int64_t>(17 + data.bytes.size())).id(type).b(1, base);
        bytes += data.bytes;
        return *this;
    }
};

// How much a node holds; each number is the least and the most of all levels of detail.
void put_counts(Writer& w, std::size_t vertices, std::size_t nodes, std::size_t polygons) {
    for (const std::size_t n : {vertices, nodes, polygons})
        w.i(static_cast<std::int64_t>(n)).i(static_cast<std::int64_t>(n));
}

// Object numbers within the scene graph.
constexpr std::int32_t partition_number = 1, part_number = 2, first_text = 3, first_shape = 16;

std::string scene(const Model& m) {
    const std::size_t n = m.shapes.size();
    const auto shape_number = [](std::size_t k) {
        return first_shape + 2 * static_cast<std::int64_t>(k);
    }; // its atom follows
    Box3 all = empty_box;
    std::size_t vertices = 0, triangles = 0;
    for (const Shape& s : m.shapes) {
        for (const Point3& p : s.points) grow(all, p);
        vertices += s.points.size();
        triangles += s.is_line ? 0 : s.points.size() / 3;
    }
    Writer w, d;
    d.i(partition_number).i(0).i(0).i(1).i(part_number).i(0).text(m.name + ".jt").at(all.lo).at(all.hi).f(0);
    put_counts(d, vertices, n + 2, triangles);
    w.element(partition, 1, d);

    d = {};
    d.i(part_number).i(0).i(0).i(static_cast<std::int64_t>(n));
    for (std::size_t k = 0; k < n; ++k) d.i(shape_number(k));
    d.s(1).s(1).i(0);
    w.element(part_node, 1, d);

    for (std::size_t k = 0; k < n; ++k) {
        const Shape& s = m.shapes[k];
        Box3 box = empty_box;
        for (const Point3& p : s.points) grow(box, p);
        d = {};
        d.i(shape_number(k)).i(0).i(0).at(box.lo).at(box.hi).at(box.lo).at(box.hi).f(0);
        put_counts(d, s.points.size(), 1, s.is_line ? 1 : s.points.size() / 3);
        d.i(static_cast<std::int64_t>(s.points.size() * (s.is_line ? 12 : 24))).f(0).i(!s.is_line).i(0).i(0).b(4);
        if (s.is_line) d.f(0);
        w.element(s.is_line ? line_node : triangle_node, 2, d);
    }
    w.i(16).id(end_mark);

    const std::array<std::string, 5> texts{"JT_PROP_MEASUREMENT_UNITS", m.inches ? "Inches" : "Millimeters",
                                           "JT_PROP_NAME", m.name + ".part;0;0:", "JT_LLPROP_SHAPEIMPL"};
    for (std::size_t k = 0; k < texts.size(); ++k) {
        d = {};
        w.element(text_atom, 5, d.i(first_text + static_cast<std::int64_t>(k)).i(0).text(texts[k]));
    }
    for (std::size_t k = 0; k < n; ++k) {
        d = {};
        w.element(late_atom, 8, d.i(shape_number(k) + 1).i(0).id(segment_id(k + 1)).i(shape));
    }
    w.i(16).id(end_mark);

    w.s(1).i(static_cast<std::int64_t>(1 + n)); // properties: of the part, then of each shape
    w.i(part_number).i(first_text).i(first_text + 1).i(first_text + 2).i(first_text + 3).i(0);
    for (std::size_t k = 0; k < n; ++k) w.i(shape_number(k)).i(first_text + 4).i(shape_number(k) + 1).i(0);
    return std::move(Writer{}.i(1).i(static_cast<std::int64_t>(w.bytes.size() + 1)).b(1, 1).bytes) + w.bytes;
}

std::string data_of(const Shape& s) {
    const auto count = static_cast<std::int64_t>(s.points.size());
    Writer d, w;
    d.s(1).i(0).b(4).s(1).s(1).b(1, !s.is_line).b(2).b(4).b(1);
    if (s.is_line)
        d.i(2).i(0).i(count);
    else { // the strips start at 0, 3, 6, ...; stored as second differences
        d.i(count / 3 + 1);
        for (std::int64_t k = 0; k <= count / 3; ++k) d.i(k < 4 ? 3 * k : 0);
    }
    const std::int64_t size = count * (s.is_line ? 12 : 24);
    d.i(size).i(-size); // negative: not compressed
    for (std::size_t k = 0; k < s.points.size(); ++k) {
        if (const Point3* corner = &s.points[k - k % 3]; !s.is_line)
            d.at(Point3{} + unit(cross(corner[1] - corner[0], corner[2] - corner[0]), 0));
        d.at(s.points[k]);
    }
    return w.element(s.is_line ? line_data : triangle_data, 4, d).bytes;
}

// ---- reading ----------------------------------------------------------------------------------------------------

struct Reader {
    const std::string& bytes;
    std::size_t at;
    template <class T> T raw() {
        if (at > bytes.size() || bytes.size() - at < sizeof(T))
            ERROR_raise(Fault::file_unusable, "a number lies beyond its end");
        T v;
        std::memcpy(&v, bytes.data() + at, sizeof v);
        at += sizeof v;
        return v;
    }
    std::int32_t i() { return raw<std::int32_t>(); }
    std::size_t count() {
        const std::int32_t n = i();
        if (n < 0 || static_cast<std::size_t>(n) > bytes.size()) ERROR_raise(Fault::file_unusable, "a length is wrong");
        return static_cast<std::size_t>(n);
    }
    void skip(std::size_t n) { at += n; }
};

Shape read_shape(Reader r) {
    r.skip(segment_head + 4);
    Shape s;
    const Guid type = r.raw<Guid>();
    s.is_line = type == line_data;
    if (!s.is_line && type != triangle_data) ERROR_raise(Fault::file_unusable, "it holds shapes of another kind");
    r.skip(1 + 2 + 4 + 4 + 2 + 2 + 3 + 4);
    if (r.raw<std::uint8_t>() != 0) ERROR_raise(Fault::file_unusable, "it is compressed");
    r.skip(4 * r.count());
    const std::size_t size = r.count();
    if (r.i() != -static_cast<std::int64_t>(size)) ERROR_raise(Fault::file_unusable, "it is compressed");
    const std::size_t vertex = s.is_line ? 12 : 24;
    for (std::size_t k = 0; k < size / vertex; ++k) {
        r.skip(vertex - 12);
        const auto [x, y, z] = r.raw<std::array<float, 3>>();
        s.points.push_back({x, y, z});
    }
    if (!s.is_line) s.points.resize(s.points.size() / 3 * 3);
    return s;
}
} // namespace

void write(const std::filesystem::path& path, const Model& m) {
    Writer file;
    std::string version = "Version 8.1 JT";
    version.resize(80, ' ');
    file.bytes = version;
    file.b(1).i(0).i(0).id(segment_id(0));
    struct Entry {
        Guid id;
        std::size_t at, size;
        Segment type;
    };
    std::vector<Entry> contents;
    const auto add = [&](Segment type, const std::string& data) {
        const Entry e{segment_id(contents.size()), file.bytes.size(), segment_head + data.size(), type};
        contents.push_back(e);
        file.id(e.id).i(type).i(static_cast<std::int64_t>(e.size));
        file.bytes += data;
    };
    add(scene_graph, scene(m));
    for (const Shape& s : m.shapes) add(shape, data_of(s));

    const auto table_at = static_cast<std::int32_t>(file.bytes.size());
    std::memcpy(file.bytes.data() + contents_at, &table_at, sizeof table_at);
    file.i(static_cast<std::int64_t>(contents.size()));
    for (const Entry& e : contents)
        file.id(e.id).i(static_cast<std::int64_t>(e.at)).i(static_cast<std::int64_t>(e.size)).i(e.type << 24);

    std::ofstream out(path, std::ios::binary);
    out.write(file.bytes.data(), static_cast<std::streamsize>(file.bytes.size()));
    out.close();
    if (out) return;
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
    ERROR_raise(Fault::file_unusable, "JT file " + path.string() + " cannot be written");
}

Model read(const std::filesystem::path& path) {
    const std::string bytes = ReadFile(path);
    try {
        if (!bytes.starts_with("Version 8.1 JT") || bytes.size() < header_size)
            ERROR_raise(Fault::file_unusable, "it is no JT file of version 8.1");
        Model m{path.stem().string(), bytes.find(std::string("I\0n\0c\0h\0e\0s\0", 12)) != bytes.npos, {}};
        Reader table{bytes, contents_at};
        table.at = table.count();
        for (std::size_t n = table.count(); n > 0; --n) {
            table.skip(16);
            const std::size_t at = table.count();
            table.skip(4);
            if (table.i() >> 24 == shape) m.shapes.push_back(read_shape({bytes, at}));
        }
        return m;
    } catch (const Error::Exception& e) {
        ERROR_raise(Fault::file_unusable, "JT file " + path.string() + " cannot be read: " + e.what());
    }
}
} // namespace KYR::JT
