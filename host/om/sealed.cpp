// Packs and seals part files, and opens them again.
#include "host/om/sealed.h"
#include "host/om/value.h"
#include "host/system/checksum.h"
#include "host/system/error.h"
#include <algorithm>
#include <zlib.h>

namespace KYR::OM {
// Turns a database image into the bytes of a part file and back. Packing puts a mark and the full
// length before a zlib stream; sealing may add a note and then appends a checksum over all bytes
// before it, so the seal is written last and checked first on opening. Seal and note are found by
// counting back from the end, so the tail of a file is enough to read them.
static constexpr std::string_view seal_mark = "\nsealed ", plain_mark = "SQLite format 3",
                                  packed_mark = "Seam part, packed\n";
static constexpr std::size_t seal_length = seal_mark.size() + sizeof(std::uint64_t);
// Between database and seal: the name, its length, and this.
static constexpr std::string_view note_mark = "\nunless ";

static std::string seal_of(std::string_view data) {
    const std::uint64_t sum = mix_checksum(checksum_start, data.data(), data.size());
    return std::string(seal_mark).append(reinterpret_cast<const char*>(&sum), sizeof sum);
}

// Welds look much alike: packed, thousands of them take a tenth of the room. Behind the mark follows the full length.
static std::string packed(const std::string& image) {
    std::string file(packed_mark);
    pack(file, std::uint64_t{image.size()});
    const std::size_t start = file.size();
    uLongf length = compressBound(image.size());
    file.resize(start + length);
    const auto* from = reinterpret_cast<const Bytef*>(image.data());
    if (compress2(reinterpret_cast<Bytef*>(&file[start]), &length, from, image.size(), Z_BEST_SPEED) != Z_OK)
        ERROR_raise(Fault::file_unusable, "The part does not fit into the memory");
    file.resize(start + length);
    return file;
}
static std::string unpacked(std::string_view file) {
    file.remove_prefix(packed_mark.size());
    std::uint64_t size = 0;
    unpack(file, size);
    // Checked before the allocation, so that a damaged length cannot ask for huge memory: with 100
    // bytes left, 201999 passes and 202000 is refused.
    if (size / 2000 > file.size()) raise_damaged_value(); // nothing packs so well
    std::string image(size, '\0');
    uLongf length = size;
    const auto* from = reinterpret_cast<const Bytef*>(file.data());
    // A note may still follow the stream; uncompress stops at the stream's own end. A stream
    // shorter than the stated length also gives Z_OK, hence the second test.
    if (uncompress(reinterpret_cast<Bytef*>(image.data()), &length, from, file.size()) != Z_OK || length != size)
        raise_damaged_value();
    return image;
}

std::string sealed(const std::string& image, const std::string& note) {
    std::string file = packed(image);
    if (!note.empty()) {
        file += note;
        pack(file, static_cast<std::uint32_t>(note.size()));
        file += note_mark;
    }
    file += seal_of(file);
    return file;
}
std::string unsealed(std::string file) {
    // Also true for a file that ends within the mark, even an empty one: it is then reported as
    // truncated, not as no part.
    const auto begins_with = [&](std::string_view mark) {
        return mark.starts_with(std::string_view(file).substr(0, mark.size()));
    };
    const bool plain = begins_with(plain_mark); // older files are not packed
    if (!plain && !begins_with(packed_mark)) ERROR_raise(Fault::damaged_part_file, "it is no part");
    const std::size_t size = file.size() < seal_length ? 0 : file.size() - seal_length;
    if (seal_of(std::string_view(file).substr(0, size)) != std::string_view(file).substr(size))
        ERROR_raise(Fault::damaged_part_file, "it is truncated or was altered");
    file.resize(size);
    if (!plain) return unpacked(file);
    return file;
}

std::string end_of(std::string_view file) {
    return std::string(file.substr(file.size() - std::min(file.size(), seal_length)));
}
bool is_seal(std::string_view end) { return end.starts_with(seal_mark); }
std::string_view note_in(std::string_view end) {
    std::uint32_t length = 0;
    // 4 bytes of length, 8 of mark and 16 of seal make 28, and the note ends right before them. A
    // note of 5 bytes needs an `end` of at least 33. The answer points into `end`.
    const std::size_t footer = sizeof length + note_mark.size() + seal_length;
    if (end.size() < footer || !is_seal(end_of(end))) return {};
    const std::string_view before = end.substr(0, end.size() - footer);
    std::string_view rest = end.substr(before.size());
    unpack(rest, length);
    return rest.starts_with(note_mark) && length <= before.size() ? before.substr(before.size() - length)
                                                                  : std::string_view();
}
} // namespace KYR::OM
