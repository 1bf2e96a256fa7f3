"""What travels in a battle: how each state and event lies in a packet. `s` is the stream, `c` the component's settings
from its template, `before` the last state of the same component, None for the first one."""
import math

from stream import WORLD


def part(s, before, names, read):
    """A part of a state, after a bit that says whether it is as before."""
    if not s.flag():
        return read()
    if before is None:
        raise ValueError(f"{names} are as before, but nothing was before")
    return {name: before[name] for name in names}


def transform(s, c, before):
    state = {"isJump": s.flag()} if c.get("_canTeleport") else {}
    reach = c.get("_boundariesExpand", 1) * WORLD
    if c.get("_syncPosition", True):
        for axis in "xyz":
            state |= part(s, before, [axis],
                          lambda: {axis: s.float(c.get("_bitsPerPositionFraction", 7), -reach, reach)})

    def rotation():
        fraction = c.get("_bitsPerQuaternionFraction", 9)
        if c.get("_canAlignToYAxis") and s.flag():
            return {"yaw": s.float(fraction, -180, 180), "rotation": None}
        return {"yaw": None, "rotation": s.rotation(fraction)}

    if c.get("_syncRotation", True):
        state |= part(s, before, ["yaw", "rotation"], rotation)
    return state


def local_rotation(s, c, before):
    state = {"isJump": s.flag()} if c.get("_canTeleport") else {}
    return state | {"rotation": s.rotation(c.get("_bitsPerQuaternionFraction", 7))}


def local_position(s, c, before):
    return {axis: s.float(c.get("_bitsPerPositionFraction", 7), -WORLD, WORLD)
            for axis in "xyz" if c.get("_sync" + axis.upper(), True)}


def animator(s, c, before):
    state = {}
    for p in c.get("_floatParameters", []):
        state |= part(s, before, [p["param"]], lambda: {
            p["param"]: s.float(p.get("fracBits", 6), p.get("minValue", 0), p.get("maxValue", 1))})
    for p in c.get("_intParameters", []):
        state |= part(s, before, [p["param"]],
                      lambda: {p["param"]: s.int(p.get("minValue", 0), p.get("maxValue", 10))})
    names = [p["param"] for p in c.get("_boolParameters", [])]
    return state | part(s, before, names, lambda: {name: s.flag() for name in names})


def floats(s, c, before):
    return {"vars": [s.float(v.get("fracBits", 0), v.get("minValue", 0), v.get("maxValue", 0)) for v in c["_vars"]]}


def animation(s, c, before):
    state = {"time": s.float(6, 0, c["length"])}
    return state | {"isReset": s.flag()} if c.get("_resettable") else state


def aim(s, c, before):
    state = part(s, before, ["progress"], lambda: {"progress": s.float(6, 0, 1)})
    state |= part(s, before, ["aimed"], lambda: {"aimed": s.float(6, 0, 7)})
    state |= part(s, before, ["target", "index"], lambda: {"target": s.object(), "index": s.int(0, 7)}
                  if s.flag() else {"target": None, "index": 0})
    state |= part(s, before, ["power"], lambda: {"power": s.float(6, 0, 1)})
    state |= part(s, before, ["hasPenalty"], lambda: {"hasPenalty": s.flag()})
    return state | part(s, before, ["isBack"], lambda: {"isBack": s.flag()})


def reload(s, c, before):
    state = {"isReloading": s.flag()}
    if state["isReloading"]:
        state |= {"begin": s.time(), "end": s.time()}
    state["isAutomatic"] = s.flag()
    if state["isAutomatic"]:
        state |= {"weapon": s.object(), "tickBegin": s.time(), "tickEnd": s.time(), "from": s.int(0, 255),
                  "to": s.int(0, 255)}
    return state


def hands(s, c, before):
    return {side: (s.flag(), s.int(0, 3)) if s.flag() else None for side in ("left", "right")}


def buffs(s, c, before):
    families = 19
    return {"buffs": {family: (s.record(), s.time(), s.time(), s.time()) for family in range(families) if not s.flag()}}


def ragdoll(s, c, before):
    state = {"isJump": s.flag()} if c.get("_canTeleport") else {}
    for joint in range(c["joints"]):
        state |= part(s, before, [joint], lambda: {joint: s.rotation(c.get("_bitsPerQuaternionFraction", 7))})
    return state


def health(s, c, before):
    state = part(s, before, ["most"], lambda: {"most": s.int(0, 65536)})
    state["value"] = s.int(0, state["most"] + 1)
    state |= {"dealer": s.object_or_none(), "damage": s.int(0, 69), "extra": s.int(0, 69)}
    if c.get("Resurrectable") or c.get("_resurrectable"):
        state["isResurrecting"] = s.flag()
    return state | {"hasSecondBreath": s.flag()}


def weapon(s, c, before):
    state = {"ammo": s.int(-1, c["_clipCapacity"])}
    if c.get("ReloadCountMax", 0) > 0:
        state["reloads"] = s.int(-1, c["ReloadCountMax"])
    if c.get("_fireMode", "Automatic") != "Automatic":
        state["force"] = s.float(6, 0, 1)
    return state


def cooldown(s):
    return (s.time(), s.time()) if s.flag() else None


def ability(s, c, before):
    state = part(s, before, ["isActive", "state", "count"], lambda: {
        "isActive": s.flag(), "state": s.int(0, c.get("_logicTypesCount", 1)), "count": s.int(0, 9)})
    for name in ("use", "stack", "wait"):
        state |= part(s, before, [name], lambda: {name: cooldown(s)})
    return state | part(s, before, ["ultimate"], lambda: {"ultimate": s.float(6, 0, 1)})


def point(s, c, before):
    state = {"state": s.int(0, 4), "team": s.int(0, 18), "progress": s.float(10, 0, 1) if s.flag() else 0,
             "activation": s.time(), "defenders": s.int(0, 10), "attackers": s.int(0, 10), "isOvertime": s.flag()}
    return state | {"overtime": s.float(6, 0, 1)} if state["isOvertime"] else state


def pull(s, c, before):
    state = {"state": s.int(0, 2), "target": s.object()}
    return state | {"center": [s.float(5, -15, 15) for _ in range(3)]} if state["target"] else state


# By type: the component's class and how its state is read.
STATES = {
    5: ("SyncTransformComponent", transform),
    6: ("SyncLocalRotationComponent", local_rotation),
    7: ("SyncLocalPositionComponent", local_position),
    8: ("SyncAnimatorComponent", animator),
    9: ("SyncBoolVarComponent", lambda s, c, before: {"vars": [s.flag() for _ in c["_vars"]]}),
    10: ("SyncIntVarComponent", lambda s, c, before: {
        "vars": [s.int(v.get("minValue", 0), v.get("maxValue", 0)) for v in c["_vars"]]}),
    11: ("SyncFloatVarComponent", floats),
    12: ("SyncEnabledComponent", lambda s, c, before: {"isEnabled": s.flag()}),
    13: ("SyncAudioSourceComponent", lambda s, c, before: {"volume": s.float(6, 0, 1), "pitch": s.float(6, 0, 3)}),
    14: ("SyncAnimationComponent", animation),
    36: ("SyncTimestampVarComponent", lambda s, c, before: {"time": s.time()}),
    37: ("SyncCharacterBasicComponent", lambda s, c, before: {"isActiveAvatar": s.flag(), "hasBlob": s.flag()}),
    38: ("SyncCharacterControllableComponent", lambda s, c, before: {
        "canEnter": s.flag(), "isInside": s.flag(), "controllable": s.object_or_none()}),
    39: ("SyncCharacterMovementComponent", lambda s, c, before: {
        "isCrouching": s.flag(), "isUniform": s.flag(), "turnSpeed": s.float(6, 0, 3), "run": s.float(6, 0, 1),
        "stay": s.float(6, 0, 1)}),
    40: ("SyncCharacterWeaponComponent", lambda s, c, before: {
        "current": s.object_or_none(), "primary": s.object_or_none(), "secondary": s.object_or_none(),
        "hasSecondary": s.flag(), "isOnBack": s.flag()}),
    41: ("SyncCharacterAbilitiesComponent", lambda s, c, before: {
        name: s.object_or_none() for name in ("first", "insteadOfFirst", "second", "insteadOfSecond")}),
    42: ("SyncCharacterAimComponent", aim),
    43: ("SyncCharacterReloadComponent", reload),
    44: ("SyncCharacterIKComponent", hands),
    45: ("SyncBuffsComponent", buffs),
    46: ("SyncCharacterRagdollComponent", ragdoll),
    47: ("SyncCharacterInjureComponent", lambda s, c, before: {"revive": s.float(6, 0, 1)}),
    49: ("Health", health),
    50: ("DestroyableObject", lambda s, c, before: {"bends": [s.float(5, 0, 1) for _ in c["_destroyableParts"]]}),
    51: ("SyncPickableItemComponent", lambda s, c, before: {"holder": s.object(), "team": s.int(0, 18)}),
    52: ("SyncAbstractWeaponComponent", weapon),
    53: ("SyncControllableComponent", lambda s, c, before: {"button": s.int(0, c["buttons"])}),
    54: ("SyncVehicleEngineSoundComponent", lambda s, c, before: {"time": s.float(5, 0, 1), "isStarted": s.flag()}),
    55: ("SyncAbstractAbilityComponent", ability),
    57: ("SyncMachineGunComponent", lambda s, c, before: {"isReloading": s.flag(), "use": s.float(8, 0, 1)}),
    58: ("SyncControlPointComponent", point),
    62: ("SyncGravityWeaponComponent", pull),
    63: ("SyncHeavyLifterAbilityComponent", pull),
}


def kill(s, c):
    killer = {"killer": s.object(), "streak": s.int(0, 63)} if s.flag() else {}
    return killer | {"damage": s.int(0, 70), "extra": s.int(0, 70), "victim": s.object()}


def pose(s, c):
    return {"place": s.place_in_world(6), "rotation": s.rotation(8)}


EVENTS = {
    15: ("TriggerEmptyComponent", lambda s, c: {}),
    16: ("TriggerBoolComponent", lambda s, c: {"value": s.flag()}),
    17: ("TriggerAnimatorComponent", lambda s, c: {"index": s.int(0, len(c["_triggerParameters"]))}),
    66: ("TriggerWeaponShotComponent", lambda s, c: {"target": s.place_in_world(c.get("_bitsPerPositionFraction", 7))}
         if c.get("_syncTargetPos") else {}),
    67: ("TriggerKillComponent", kill),
    68: ("TriggerExplodableComponent", pose),
    70: ("TriggerHeroEmotionComponent", lambda s, c: {"emotion": s.record()}),
    71: ("TriggerDestroyComponent", pose),
    72: ("TriggerBulletReflectComponent", lambda s, c: {
        "weapon": s.object_or_none(), "hit": s.place_in_world(c.get("_bitsPerPositionFraction", 7)),
        "target": s.place_in_world(c.get("_bitsPerPositionFraction", 7))}),
}


def killer(s, world):
    """Who has eliminated the player."""
    if not s.flag():
        return None
    state = {"killer": s.object(), "avatar": s.record()}
    levels, grades = world.frame_of(state["avatar"])
    return state | {"level": s.int(0, levels), "grade": s.int(0, grades), "flag": s.record(), "country": s.text(60),
                    "hasSecondary": s.flag()}


def select_preset(s, world):
    state = {"killer": killer(s, world), "active": s.int(0, 10), "areBlocked": [s.flag() for _ in range(world.loadouts)]}
    return state | {"penalty": s.float(5, -10, 10) if s.flag() else 0}


MESSAGES = {
    3: ("LatencyInfo", lambda s, world: {"client": s.time(), "server": s.time()}),
    20: ("SelectPreset", select_preset),
    22: ("UpdateRespawnState", lambda s, world: {"heroes": {s.text(256): s.record() for _ in range(s.int(0, 10))}}),
    25: ("GameStartCountdown", lambda s, world: {"seconds": s.int(0, 60)}),
    26: ("StartGame", lambda s, world: {"time": s.time()}),
    27: ("GameResult", lambda s, world: {"winner": s.int(-1, 18), "position": s.bits(4) if s.flag() else 0,
                                         "killer": killer(s, world)}),
    28: ("GameLogicEvent", lambda s, world: {"event": s.bits(4), "team": s.bits(18)}),
    34: ("Patch", lambda s, world: {"badge": s.record()}),
}

TYPES = {name: number for number, (name, _) in (STATES | EVENTS).items()}


def length_of(clip):
    return math.ceil(clip["length"])
