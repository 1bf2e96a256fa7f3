"""Fields as they lie in a packet: in bits, the lowest first, in words of 32."""
import math
import struct

STEP, MOST_TIME, MOST_TYPE, MOST_OBJECT = 15, 983025, 128, 4095
WORLD = 300  # metres from the middle, each way


def width(low, high):
    return (high - low).bit_length()


class Stream:
    def __init__(self, data):
        self.size = len(data) * 8
        self.words = struct.unpack(f"<{(len(data) + 3) // 4}I", data.ljust((len(data) + 3) // 4 * 4, b"\0"))
        self.place = 0

    def bits(self, count):
        if self.place + count > self.size:
            raise ValueError(f"{count} bits are wanted at {self.place} of {self.size}")
        word, shift = divmod(self.place, 32)
        self.place += count
        if count == 0:
            return 0
        if shift + count <= 32:
            return self.words[word] >> shift & (1 << count) - 1
        rest = count - (32 - shift)  # what is in the next word is the lower part
        return self.words[word] >> shift << rest | self.words[word + 1] & (1 << rest) - 1

    def flag(self):
        return self.bits(1) == 1

    def int(self, low, high):
        value = self.bits(width(low, high)) + low
        if value > high:
            raise ValueError(f"{value} is more than {high}")
        return value

    def float(self, fraction, low, high):
        count = fraction + width(low, high)
        return self.bits(count) / ((1 << count) - 1) * (high - low) + low

    def time(self):
        sign = -1 if self.flag() else 1
        return sign * STEP * self.int(0, MOST_TIME // STEP)

    def object(self):
        return self.int(0, MOST_OBJECT)

    def object_or_none(self):
        return self.object() if self.flag() else None

    def record(self):
        return self.int(0, 65534)

    def place_in_world(self, fraction):
        return [self.float(fraction, -WORLD, WORLD) for _ in range(3)]

    def rotation(self, fraction):
        greatest, rest = self.int(0, 3), 1
        turn = [0.0] * 4
        for i in range(4):
            if i != greatest:
                turn[i] = self.float(fraction, -1, 1) * math.sqrt(2)
                rest -= turn[i] ** 2
        if rest < -0.02:
            raise ValueError(f"{turn} is no rotation")
        turn[greatest] = math.sqrt(max(0, rest))
        return turn

    def text(self, most):
        return bytes(self.bits(8) for _ in range(self.int(0, most))).decode("utf-16-le")

    def message_type(self, last):
        """0 where no other message follows."""
        if self.place // 8 >= self.size // 8:
            return 0
        if self.flag():
            return last
        return self.int(0, MOST_TYPE) if (self.place + 8) // 8 < self.size // 8 else 0
