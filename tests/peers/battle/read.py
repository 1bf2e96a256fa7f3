#!/usr/bin/env python3
"""read.py CONTENT RECORDING: reads what a battle server has sent to one client, to the last bit. It shares no line with
the game, so it finds what both of its ends do wrong together. It fails with the first packets that it can't read."""
import collections
import json
import sys

from states import EVENTS, MESSAGES, STATES
from stream import Stream
from world import World


class Reader:
    def __init__(self, world):
        self.world, self.last, self.counts = world, {}, collections.Counter()

    def read(self, packet):
        s = Stream(packet)
        s.bits(7)  # its number
        time, kind = s.time(), -1
        while kind := s.message_type(kind):
            self.read_message(s, kind, time)
        if s.size - s.place > 8 or s.bits(s.size - s.place):
            raise ValueError(f"{s.size - s.place} bits follow the end")

    def read_message(self, s, kind, time):
        if kind in MESSAGES:
            name, read = MESSAGES[kind]
            read(s, self.world)
        else:
            name, read = (STATES | EVENTS)[kind]
            parts = self.world.parts.get(kind, [])
            index = s.int(0, len(parts))
            thing, settings = parts[index]
            try:
                if kind in EVENTS:
                    read(s, settings)
                else:
                    before = self.last.get((kind, index), (None, None))
                    state = read(s, settings, before[1])
                    if before[0] is None or time >= before[0]:
                        self.last[kind, index] = time, state
            except ValueError as error:
                raise ValueError(f"{name} of {thing.name}: {error}") from error
        self.counts[name] += 1


def main():
    folder, path = sys.argv[1:]
    with open(path, encoding="utf-8") as file:
        recording = json.load(file)
    reader = Reader(World(folder, recording))
    unread = 0
    for number, packet in enumerate(recording["packets"]):
        try:
            reader.read(bytes.fromhex(packet))
        except (ValueError, LookupError, TypeError) as error:
            unread += 1
            if unread <= 5:
                print(f"packet {number}: {error!r}")
    print(f"{len(recording['packets'])} packets, {unread} unread, {dict(reader.counts)}")
    return unread > 0 or not reader.counts


if __name__ == "__main__":
    sys.exit(main())
