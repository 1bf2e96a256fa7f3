#!/usr/bin/env python3
"""A meta server of another making. It knows the protocol and an account, but nothing of this client: server.py [--lean]

It prints its address and then, as lines with "!!", whatever it can't understand. Each login is a line, too. What is typed to it steers it:
close CODE, drop (cuts the line), mute REQUEST (leaves it unanswered)."""
import asyncio
import base64
import hashlib
import struct
import sys
import time

import protocol as p


def person(name, number, status=0):
    return {'playerId': f'p-{number}', 'name': name, 'experience': 5000 * number, 'rating': 300, 'countryCode': 'DE', 'avatarId': 1, 'playerStatus': status}


account = {'playerId': 'p-0', 'version': 1, 'name': 'Recruit'}
if '--lean' not in sys.argv:
    account.update(softCurrency=500000, hardCurrency=9000, experience=60000, rating=3000, matchesCount=40, countryCode='DE', zombieMode={'passes': 2},
                   avatars=[{'id': 1, 'isUnlocked': True}], avatarId=1, registrationTime=int(time.time()) - 30 * 86400, accountAgeDays=30,
                   primaryWeapons=[{'id': 1, 'level': 2}], secondaryWeapons=[{'id': 2, 'level': 1}], heroes=[{'id': 1, 'level': 2, 'skinId': 1, 'shards': 60}],
                   battlePassIsActive=True, battlePass={'id': 1, 'progress': 200}, quests=[{'id': 1, 'progress': 2}], completedQuestIds=[1])
REWARD = [{'causeType': 1, 'type': 1, 'amount': 500}]
muted = set()
lines = set()


def answer(name, asked):
    """What isn't named here is zero: a success without anything."""
    account['version'] += 1
    reply = {'account': account, 'rewards': REWARD}
    if name == 'Auth':
        reply.update(publicId='OTHER-1', metaTimestamp=int(time.time()), reconnectToken='again')
    elif name == 'ChangeName':
        account['name'] = asked['newName']
    elif name == 'ListFriends':
        reply['info'] = {'friends': [person('Ansel', 2), person('Berit', 3, 2)], 'inviters': [person('Corvin', 4)]}
    elif name == 'StartMatchmaking':
        reply['body'] = {'queueInfo': {'matchType': asked['matchType'], 'estimatedWaitSeconds': 30, 'secret': asked.get('secret')}}
    elif name == 'GetTopLeaderboard':
        top = {'players': [{'rank': place, 'accountInfo': person(f'Top{place}', 20 - place)} for place in range(1, 12)]}
        reply.update(globalLeaderboard=top, countryLeaderboard=top)
    elif name in ('SendGroupInvite', 'RespondToGroupInvite', 'KickGroupMember', 'ChangeGroupLeader'):
        reply['group'] = {'groupId': 'g-1', 'leader': {'accountInfo': {**person(account['name'], 0)}}}
    return reply


class Line:
    def __init__(self, reader, writer):
        self.reader, self.writer, self.last = reader, writer, 0

    def send(self, opcode, data):
        size = len(data)
        head = bytes([size]) if size < 126 else b'\x7e' + struct.pack('>H', size) if size < 65536 else b'\x7f' + struct.pack('>Q', size)
        self.writer.write(bytes([0x80 | opcode]) + head + data)

    async def serve(self):
        head = (await self.reader.readuntil(b'\r\n\r\n')).decode()
        key = next(line.split(':')[1].strip() for line in head.split('\r\n') if line.lower().startswith('sec-websocket-key:'))
        accept = base64.b64encode(hashlib.sha1((key + '258EAFA5-E914-47DA-95CA-C5AB0DC85B11').encode()).digest()).decode()
        self.writer.write(f'HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: {accept}\r\n\r\n'.encode())
        message = b''
        while True:
            first, size = await self.reader.readexactly(2)
            size &= 127
            if size > 125:
                size = int.from_bytes(await self.reader.readexactly(2 if size == 126 else 8), 'big')
            mask = await self.reader.readexactly(4)
            data = bytes(byte ^ mask[at & 3] for at, byte in enumerate(await self.reader.readexactly(size)))
            if first & 15 == 8:
                return self.send(8, data[:2])
            if first & 15 == 9:
                self.send(10, data)
            elif first & 15 < 3:
                message += data
                if first & 128:
                    self.take(message)
                    message = b''

    def take(self, message):
        number, request_id = struct.unpack('<HI', message[:6])
        if number not in p.REQUESTS:
            return print('!! unknown request', number, flush=True)
        name, wanted, given = p.REQUESTS[number]
        reader = p.Reader(message[6:])
        try:
            asked = p.read_fields(reader, wanted)
        except Exception as fault:
            return print('!! unreadable', name, fault, message.hex(), flush=True)
        if reader.at != len(reader.data) or request_id != self.last + 1 or (name == 'Auth') != (self.last == 0):
            print('!!', name, request_id, 'after', self.last, message.hex(), flush=True)
        self.last = request_id
        if name == 'Auth':
            print('login', asked['credentialType'], asked.get('userId', ''), asked.get('reconnectToken', ''), flush=True)
        if name not in muted:
            self.send(2, struct.pack('<HI', number, request_id) + p.write_fields(given, answer(name, asked)))


async def serve(reader, writer):
    line = Line(reader, writer)
    lines.add(line)
    try:
        await line.serve()
    except (asyncio.IncompleteReadError, ConnectionError):
        pass
    lines.discard(line)
    writer.close()


def steer():
    word, _, what = sys.stdin.readline().strip().partition(' ')
    if not word:
        sys.exit()  # whoever started it has ended
    for line in list(lines):
        if word == 'close':
            line.send(8, struct.pack('>H', int(what)))
        elif word == 'drop':
            line.writer.transport.abort()
    if word == 'mute':
        muted.add(what)


async def main():
    server = await asyncio.start_server(serve, '127.0.0.1', 0)
    print('ws://127.0.0.1:%d' % server.sockets[0].getsockname()[1], flush=True)
    asyncio.get_running_loop().add_reader(sys.stdin, steer)
    async with server:
        await server.serve_forever()


asyncio.run(main())
