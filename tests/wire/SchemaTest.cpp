/*
 * Checks the encoder and the decoder against protoc, which the shell must be able to find. The
 * test makes five records of each message class, has protoc encode their texts in one run, and
 * compares the bytes record by record. encodedByProtoc returns its results in the order of its
 * input, and the test relies on that to match them by index.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "SourceFolder.h"
#include "wire/MadeUpContent.h"
#include "wire/Messages.h"

namespace {

const std::string schemaFolder = sourceFolder() + "/src/wire";

std::filesystem::path newFolder() {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "varn-schema";
    std::filesystem::create_directories(folder);
    return folder;
}

// What protoc makes of these records. They go through it at once, as the fields of one message that is made
// for the purpose: a program started for each of them would take minutes.
std::vector<Bytes> encodedByProtoc(
    const std::vector<std::pair<const wire::MessageClass*, std::string>>& records) {
    const std::filesystem::path folder = newFolder();
    {
        // The streams live in a block of their own, so both files are flushed and closed before
        // protoc reads them.
        std::ofstream schema(folder / "everything.proto"), content(folder / "everything.txt");
        schema << "syntax = \"proto2\";\nimport \"varn.proto\";\nmessage Everything {\n";
        for (std::size_t i = 0; i < records.size(); ++i) {
            const auto& [type, text] = records[i];
            // Field numbers start at 1, so record 0 becomes r0 = 1. protoc writes fields by
            // ascending number, which keeps the output in the order of the records.
            schema << "optional varn.protobuf.messages." << type->name() << " r" << i << " = " << i + 1
                   << ";\n";
            content << 'r' << i << '{' << text << "}\n";
        }
        schema << "}\n";
    }
    const std::string command = "cd '" + folder.string() + "' && protoc -I. -I'" + schemaFolder +
                                "' --encode=Everything everything.proto < everything.txt > everything.bin";
    // ASSERT would return without a value, which this function does not allow. After a failure the
    // test's size check ends the matter.
    EXPECT_EQ(std::system(command.c_str()), 0);

    std::ifstream file(folder / "everything.bin", std::ios::binary);
    const std::string all(std::istreambuf_iterator<char>(file), {});
    std::filesystem::remove_all(folder);

    std::vector<Bytes> encoded;
    std::size_t at = 0;
    const auto varint = [&] {
        std::size_t value = 0;
        for (int shift = 0;; shift += 7) {
            // at() throws if the output ends inside a number. The cast makes the comparison with
            // 0x80 work where char is signed.
            const auto byte = static_cast<std::uint8_t>(all.at(at++));
            value |= std::size_t{byte & 0x7Fu} << shift;
            if (byte < 0x80) return value;
        }
    };
    while (at < all.size()) {
        // Read as a varint because it outgrows one byte at field 16: 16 * 8 + 2 = 130. The value
        // is dropped, since the position tells which record this is.
        varint();  // the tag
        // An empty record is a tag and a length of 0. It still gives an entry, so the counts
        // agree.
        const std::size_t size = varint();
        encoded.emplace_back(all.begin() + static_cast<std::ptrdiff_t>(at),
                             all.begin() + static_cast<std::ptrdiff_t>(at + size));
        at += size;
    }
    return encoded;
}

}  // namespace

TEST(Schema, everyMessageTravelsAsProtocWritesIt) {
    using Filling = MadeUpContent::Filling;
    std::vector<MadeUpRecord> records;
    std::vector<std::pair<const wire::MessageClass*, std::string>> texts;
    for (const wire::MessageClass* type : wire::allMessageClasses())
        for (const Filling filling :
             {Filling::none, Filling::all, Filling::some, Filling::some, Filling::some}) {
            // The seed is the number of records so far, so the three rounds of some get different
            // seeds and a failure can be repeated.
            records.push_back(MadeUpContent(filling, static_cast<unsigned>(records.size())).make(*type));
            texts.emplace_back(type, records.back().text);
        }

    const std::vector<Bytes> expected = encodedByProtoc(texts);
    // Has to stop the test on a mismatch, as the loop uses one index for both lists.
    ASSERT_EQ(expected.size(), records.size());
    for (std::size_t i = 0; i < records.size(); ++i) {
        const wire::MessageClass& type = *texts[i].first;
        const wire::MessageView sent(type, records[i].record.get());
        ASSERT_EQ(wire::encode(sent), expected[i]) << type.name() << " {" << records[i].text << "}";

        const std::shared_ptr<void> received = type.make();
        wire::decode(expected[i], type, received.get());
        // The bytes alone would also come back from fields that were not recognised.
        ASSERT_EQ(wire::toText({type, received.get()}), wire::toText(sent));
        // Shows that decoding lost nothing that encoding needs, presence flags included.
        ASSERT_EQ(wire::encode({type, received.get()}), expected[i]) << type.name();
    }
}
