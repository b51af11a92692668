/*
 * Measures the storage layer on files in a temporary folder: reading a deflated zip entry against
 * bare inflate, finding entries of a QAR archive against a hash map, and how packing time grows
 * with the number of files. Each figure has its own Workplace and writes its input before the
 * timing. Texts and lookup order come from fixed seeds, so the input is the same each time.
 * Require turns a failure into an exception, which ends the figure.
 */
#include "Storage/PackQar.h"
#include "Storage/RootDirectory.h"
#include "Support/Figure.h"
#include "Support/TemporaryFolder.h"
#include <fstream>
#include <random>
#include <unordered_map>
#include <zlib.h>

using namespace PLOQ;
using namespace Bench;

// A folder on disk that goes away with it.
struct Workplace {
    Workplace() {
        // The factories are registered once per process, before the first folder is opened. An
        // absolute path follows the prefix directly: /tmp/x is opened as file/tmp/x.
        static const bool registered = RegisterStorageFactories();
        folder = registered ? RootDirectory::Get()->OpenDirectory(("file" + native.string()).c_str()) : nullptr;
    }

    // The order counts: native refers into temporary, and folder is let go before temporary is
    // destroyed.
    const TemporaryFolder temporary;
    const std::filesystem::path& native = temporary.GetPath();
    RefPointer<Directory> folder;
};

static void Require(bool success, const char* what) {
    if (!success)
        throw std::runtime_error(what);
}

// Text of the kind that models are saved as.
static std::string ModelText(std::size_t size) {
    std::minstd_rand random(1);
    std::string text;
    while (text.size() < size)
        text += "<Bone refID=\"" + std::to_string(random() % 20000) + "\" transformation=\"1,0,0,0,1,0,0,0,1," +
                std::to_string(random() % 1000 * 0.8) + "," + std::to_string(random() % 100 * 0.32) + "\"/>\r\n";
    // Cuts the last line so that the size is exact.
    text.resize(size);
    return text;
}

FIGURE("Reading a 50 MB deflated entry of a zip archive, against inflate", AtMost(1.15)) {
    const Workplace work;
    const std::string text = ModelText(50'000'000);
    std::ofstream(work.native / "house.qbf");
    {
        // The block lets go of the file before the archive's size and bytes are read below.
        const RefPointer<File> file = work.folder->OpenFile("house.qbf/model", FileAccess::Writing, IfMissing::Create);
        Require(file && file->Write(text.size(), text.data()) && file->Flush(), "the archive can't be written");
    }
    std::string archive(std::filesystem::file_size(work.native / "house.qbf"), '\0');
    std::ifstream(work.native / "house.qbf").read(archive.data(), static_cast<std::streamsize>(archive.size()));
    // A zip entry starts with a header of 30 fixed bytes and its name, here the five letters of
    // "model". This fits the first entry of an archive when it has no extra field.
    constexpr std::size_t localHeader = 30 + 5;

    const RefPointer<Directory> opened = work.folder->OpenDirectory("house.qbf");
    std::string ours(text.size(), '\0'), plain(text.size(), '\0');
    const double ratio = TimeRatio(
        [&] {
            const RefPointer<File> file = opened->OpenFile("model", FileAccess::Reading);
            Require(file && file->Read(ours.size(), ours.data()), "the entry can't be read");
        },
        [&] {
            z_stream stream{};
            stream.next_in = reinterpret_cast<unsigned char*>(archive.data()) + localHeader;
            // This takes in the zip's directory behind the entry too; inflate stops by itself
            // where the deflated data end.
            stream.avail_in = static_cast<unsigned>(archive.size() - localHeader);
            stream.next_out = reinterpret_cast<unsigned char*>(plain.data());
            stream.avail_out = static_cast<unsigned>(plain.size());
            // Negative window bits mean raw deflate data without a zlib header, as zip entries
            // hold them.
            inflateInit2(&stream, -MAX_WBITS);
            Require(inflate(&stream, Z_FINISH) == Z_STREAM_END, "inflate fails");
            inflateEnd(&stream);
        });
    Require(ours == text && plain == text, "something else was read");
    return ratio;
}

// In folders of 500, as many as are named.
static std::string NameOf(int file) {
    // File 1234 becomes Primitives/2/4234.g.
    return "Primitives/" + std::to_string(file / 500) + "/" + std::to_string(3000 + file) + ".g";
}

static void WriteSmallFiles(const std::filesystem::path& folder, int count) {
    const std::string text = ModelText(2000);
    for (int i = 0; i < count; ++i) {
        const std::filesystem::path path = folder / NameOf(i);
        if (i % 500 == 0)
            std::filesystem::create_directories(path.parent_path());
        // Sizes run from 200 to 1,999 bytes and then start again, so they stay within the 2,000 of
        // the text.
        std::ofstream(path).write(text.data(), 200 + i % 1800);
    }
}

static void Pack(const Workplace& work, const char* from) {
    const RefPointer<File> archive = work.folder->OpenFile("db.qar", FileAccess::Writing, IfMissing::Create, 0);
    Require(PackQar(work.folder->OpenDirectory(from).Get(), *archive), "the files can't be packed");
}

FIGURE("Looking up 20,000 entries by path in a QAR archive, against std::unordered_map", AtMost(10)) {
    const Workplace work;
    constexpr int count = 20000;
    WriteSmallFiles(work.native / "files", count);
    Pack(work, "files");
    const RefPointer<Directory> archive = work.folder->OpenDirectory("db.qar");
    std::vector<String> paths;
    std::unordered_map<std::u16string, int> map;
    for (int i = 0; i < count; ++i) {
        paths.push_back(NameOf(i).c_str());
        map.emplace(std::u16string(paths.back().begin(), paths.back().end()), i);
    }
    std::shuffle(paths.begin(), paths.end(), std::minstd_rand(1));
    std::vector<std::u16string> keys;
    // Copied after the shuffle, so that both sides look up in the same order and no conversion is
    // timed.
    for (const String& path : paths)
        keys.emplace_back(path.begin(), path.end());
    return TimeRatio(
        [&] {
            StorageAttributes attributes;
            for (const String& path : paths)
                Require(archive->GetAttributesAt(path, attributes), "an entry is missing");
        },
        [&] {
            for (const std::u16string& key : keys)
                Require(map.find(key) != map.end(), "a key is missing");
        });
}

// Twice the files take twice the time if the cost per file stays the same; growth with the square
// would give 4.
FIGURE("Packing 40,000 small files into a QAR archive, against 20,000", AtMost(2.3)) {
    const Workplace work;
    WriteSmallFiles(work.native / "many", 40000);
    WriteSmallFiles(work.native / "some", 20000);
    return TimeRatio([&] { Pack(work, "many"); }, [&] { Pack(work, "some"); });
}
