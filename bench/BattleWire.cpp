/*
 * Times the packing and unpacking of 1000 records with six fields, 67 bits a record. Both writers
 * take the same records, while the stream's reader gets a buffer filled before the timed loop and
 * the bare reader a constant pattern. The ranges given to the stream and the widths used by the
 * bare loops describe the same fields in the same order, so a change to one needs the same change
 * in the other. All four report fields as items, which makes their rates comparable.
 */
#include "battle_net/BinaryStream.h"

#include <benchmark/benchmark.h>

#include <array>
#include <cstring>
#include <vector>

// Fields of the battle wire, against the same bits through a bare 64-bit accumulator without any checks. Run all in one
// go: each way may take twice the bare time.

namespace {

// Together 67000 bits, or 8375 bytes, which fit both the stream's 16 KB and the 4096 words of the
// bare loops.
constexpr int records = 1000, fields = 6;

struct Record {
    int id, time, health, weapon;
    bool isCrouching;
    int angle;
};

// Each value stays within the range it is written with. The bare writer relies on that, as it
// doesn't mask: a bit too many would run into the next field.
std::vector<Record> Records() {
    std::vector<Record> made;
    for (int i = 0; i < records; ++i)
        made.push_back({i % 2000, i * 15, i % 1500, i % 200, i % 3 == 0, i % 3600});
    return made;
}

// Known only while it runs, as for any stream that takes what messages give it.
std::array<unsigned, fields> widths{11, 24, 11, 8, 1, 12};

void CountFields(benchmark::State& state) {
    state.SetItemsProcessed(state.iterations() * records * fields);
}

void WriteStream(benchmark::State& state) {
    const std::vector<Record> source = Records();
    Vexnet::BinaryStream stream(16 * 1024);
    for (auto _ : state) {
        stream.Reset();
        bool isGood = true;
        for (const Record& record : source) {
            // The first write that fails stops all later ones of the round, so one look at the end
            // is enough.
            isGood = isGood && stream.WriteInt(record.id, 0, 2047) &&
                     stream.WriteBits(static_cast<std::uint32_t>(record.time), 24) &&
                     stream.WriteInt(record.health, 0, 2000) && stream.WriteInt(record.weapon, 0, 255) &&
                     stream.WriteBool(record.isCrouching) && stream.WriteInt(record.angle, 0, 3600);
        }
        if (!isGood)
            state.SkipWithError("The stream is full");
        // Without these two the compiler could drop writes to a buffer that nobody reads.
        benchmark::DoNotOptimize(stream.Buffer());
        benchmark::ClobberMemory();
    }
    CountFields(state);
}
BENCHMARK(WriteStream);

void WriteBare(benchmark::State& state) {
    const std::vector<Record> source = Records();
    std::vector<std::uint32_t> words(4096);
    benchmark::DoNotOptimize(widths);
    for (auto _ : state) {
        std::uint64_t accumulator = 0;
        unsigned filled = 0;
        std::uint32_t* next = words.data();
        // Fewer than 32 bits are waiting before each call, so even the widest field, of 24, leaves
        // the accumulator at 55 or less. In the first record 11 and 24 make 35: one word goes out
        // and 3 bits stay.
        const auto put = [&](std::uint32_t value, unsigned width) {
            accumulator |= static_cast<std::uint64_t>(value) << filled;
            filled += width;
            if (filled >= 32) {
                *next++ = static_cast<std::uint32_t>(accumulator);
                accumulator >>= 32;
                filled -= 32;
            }
        };
        for (const Record& record : source) {
            put(static_cast<std::uint32_t>(record.id), widths[0]);
            put(static_cast<std::uint32_t>(record.time), widths[1]);
            put(static_cast<std::uint32_t>(record.health), widths[2]);
            put(static_cast<std::uint32_t>(record.weapon), widths[3]);
            put(record.isCrouching, widths[4]);
            put(static_cast<std::uint32_t>(record.angle), widths[5]);
        }
        *next = static_cast<std::uint32_t>(accumulator);
        benchmark::DoNotOptimize(words.data());
        benchmark::ClobberMemory();
    }
    CountFields(state);
}
BENCHMARK(WriteBare);

void ReadStream(benchmark::State& state) {
    Vexnet::BinaryStream written(16 * 1024);
    for (const Record& record : Records()) {
        written.WriteInt(record.id, 0, 2047);
        written.WriteBits(static_cast<std::uint32_t>(record.time), 24);
        written.WriteInt(record.health, 0, 2000);
        written.WriteInt(record.weapon, 0, 255);
        written.WriteBool(record.isCrouching);
        written.WriteInt(record.angle, 0, 3600);
    }
    // Reads only the bytes that were used, and each round starts from their beginning again.
    Vexnet::BinaryStream stream(written.Buffer(), written.UsedBytes());
    for (auto _ : state) {
        stream.Reset();
        int sum = 0;
        for (int i = 0; i < records; ++i) {
            sum += stream.ReadInt(0, 2047);
            sum += static_cast<int>(stream.ReadBits(24));
            sum += stream.ReadInt(0, 2000);
            sum += stream.ReadInt(0, 255);
            sum += stream.ReadBool();
            sum += stream.ReadInt(0, 3600);
        }
        // Asked once for all 6000 reads. The sum is there so that their results are needed.
        if (stream.HasFailed())
            state.SkipWithError("The stream can't be read");
        benchmark::DoNotOptimize(sum);
    }
    CountFields(state);
}
BENCHMARK(ReadStream);

void ReadBare(benchmark::State& state) {
    // The values don't matter for the time, since the only branch depends on how many bits are
    // left.
    std::vector<std::uint32_t> words(4096, 0x12345678);
    benchmark::DoNotOptimize(widths);
    for (auto _ : state) {
        std::uint64_t accumulator = 0;
        unsigned filled = 0;
        const std::uint32_t* next = words.data();
        std::uint32_t sum = 0;
        for (int i = 0; i < records; ++i)
            for (const unsigned width : widths) {
                // Loads a word only when the field doesn't fit in what is left, so at most 23 + 32
                // bits are held. From empty, a field of 11 leaves 21; the next of 24 needs another
                // word and leaves 29.
                if (filled < width) {
                    accumulator |= static_cast<std::uint64_t>(*next++) << filled;
                    filled += 32;
                }
                // The mask keeps the lowest bits, for a width of 11 those of 2047. It holds for
                // widths below 32.
                sum += static_cast<std::uint32_t>(accumulator) & ((1u << width) - 1);
                accumulator >>= width;
                filled -= width;
            }
        benchmark::DoNotOptimize(sum);
    }
    CountFields(state);
}
BENCHMARK(ReadBare);

} // namespace
