"""The objects of a match and what they tell of themselves, numbered as both ends of the line must number them. It knows
what the shipped loadouts and levels need: whoever gives an ability objects of its own may have to add them here."""
from content import Content, component, name_of_class, walk
from states import TYPES, length_of


class Thing:
    def __init__(self, number, name, parts):
        self.number, self.name, self.parts = number, name, parts


class Numbers:
    """Those behind an object, from which what belongs to it takes one after the other."""

    def __init__(self, first):
        self.next = first

    def take(self):
        self.next += 1
        return self.next - 1


def reserved(node):
    return component(node, "NetworkIdentity").get("reservedIdsCount", 0)


def field(node, *names):
    """The first of these fields that a component of the node has."""
    return next((c[name] for c in node["components"] for name in names if c.get(name)), None)


def parts_of(node):
    """(type, settings) of the components of one node that travel, in their order."""
    parts = []
    for c in node["components"]:
        kind = TYPES.get(name_of_class(c))
        if kind is None:
            continue
        settings = dict(c)
        if name_of_class(c) == "SyncCharacterRagdollComponent":
            settings["joints"] = sum(component(bone, "CharacterJoint") is not None for bone in walk(node))
        elif name_of_class(c) == "SyncAnimationComponent":
            settings["length"] = length_of(field(node, "clip"))
        elif name_of_class(c) == "SyncControllableComponent":
            settings["buttons"] = len(field(node, "_actionButtonIcons") or [])
        else:
            for name in ("_clipCapacity", "_fireMode", "ReloadCountMax", "_logicTypesCount"):
                if value := field(node, name):
                    settings[name] = value
        parts.append((kind, settings))
    return parts


class World:
    def __init__(self, folder, match):
        self.content = Content(folder)
        self.weapons, self.abilities, self.heroes, self.avatars = map(
            self.content.records, ("Weapons", "Abilities", "Heroes", "Avatars"))
        self.frames = self.content.records("AvatarFrame")
        self.people = [self.loadout(p["_heroId"], p["_primaryWeaponId"], p["_secondaryWeaponId"], p["_firstAbilityId"],
                                    p.get("_secondAbilityId", 0)) for p in self.content.records("KelmManProfiles").values()]
        self.bots = [self.loadout(*(b[name]["id"] for name in (
            "hero", "primaryWeapon", "secondaryWeapon", "firstAbility", "secondAbility")))
            for b in self.content.load("resources/Configs/AIConfig")["bots"]]
        self.loadouts = len(self.people)
        self.things, self.later, self.numbers = [], [], Numbers(0)

        level = self.content.records("Levels")[match["level"]]
        has_zombies = level["missionType"] == "ZombieMode"
        season = self.content.records("ZombieMode")[match["zombieMode"]] if has_zombies else None
        teams = self.add_level(level["sceneName"])
        characters = self.add_players(match["players"], teams, season)
        event = self.content.records("Event").get(match["event"], {}).get("_gameplayEventId")
        dances = self.content.records("GameplayEvents").get(event, {})
        if dances.get("class") == "Game::GameplayEventDanceFloorData":
            combo = {"maxValue": dances["nextId"]}
            for thing, _ in characters:
                thing.parts += [(TYPES["SyncTimestampVarComponent"], {}),
                                (TYPES["SyncIntVarComponent"], {"_vars": [combo, {"maxValue": 10}, {"maxValue": 5}, combo]})]
        if season:
            characters += self.add_zombies()
            for _ in match["players"]:
                self.add_finds(season["lootDropListId"])
        for thing, loadout in characters:
            self.equip(thing, loadout)
        for thing, kind, record in self.later:
            (self.add_weapon if kind == "weapon" else self.add_ability)(record, Numbers(thing.number + 1))
        self.parts = {}
        for thing in sorted(self.things, key=lambda thing: thing.number):
            for kind, settings in thing.parts:
                self.parts.setdefault(kind, []).append((thing, settings))

    @staticmethod
    def loadout(hero, primary, secondary, first, second):
        return {"hero": hero, "weapons": [primary, secondary], "abilities": [first, second]}

    def loadout_of(self, spawn):
        return self.loadout(*(spawn.get(name, {}).get("id", 0) for name in (
            "hero", "primaryWeapon", "secondaryWeapon", "firstAbility", "secondAbility")))

    def frame_of(self, avatar):
        """The most levels and grades of the frame around it."""
        frame = self.frames.get(self.avatars.get(avatar, {}).get("frameId"), {})
        return frame.get("maxLevel", 0), frame.get("maxGrade", 0)

    def add_level(self, name):
        """What stands there says its own numbers. Gives the teams of the places, in their order."""
        nodes, behind = {}, None
        for root in self.content.load("scenes/" + name)["objects"]:
            for node in walk(self.content.whole(root)):
                nodes[node["name"]] = node
                identity = component(node, "NetworkIdentity")
                if not identity:
                    continue
                if "objectId" in identity or behind is None:
                    number = identity.get("objectId", 0)
                    behind = Numbers(number + 1) if component(node, "ReservedIds") else None
                else:
                    number = behind.take()
                self.things.append(Thing(number, node["name"], parts_of(node)))
                end = number + 1 + reserved(node)
                self.numbers.next = max(self.numbers.next, end)
                if spawner := component(node, "AbilitySpawner"):
                    self.add_ability(spawner["abilityData"]["id"], Numbers(number + 1))
                if missile := field(node, "_missileTemplate"):
                    own = behind or Numbers(number + 1)
                    end = own.next + reserved(node)
                    while own.next < end:
                        self.add_missile(missile, own)
        manager = next(c for node in nodes.values() for c in node["components"] if name_of_class(c) == "BattleManager")
        return [("GANG", "SWAT").index(component(nodes[place.split("/")[-1]], "CharacterSpawner").get("teamId", "GANG"))
                for place in manager["_spawners"]]

    def add_players(self, players, teams, season):
        left, characters = list(players), []
        for team in teams:
            player = next(player for player in left if player["team"] == team)
            left.remove(player)
            loadouts = [self.loadout_of(season["operatorSpawnData"])] if season else \
                self.bots if player["isBot"] else self.people
            characters += [(self.add("templates/characters/Operator"), loadout) for loadout in loadouts]
        return characters

    def add_zombies(self):
        return [(self.add(kind["characterTemplate"]), self.loadout_of(kind["spawnData"]) | {
            "boss": component(self.content.template(kind["characterTemplate"]), "BossLogic")})
            for kind in self.content.records("Zombies").values() for _ in range(kind["poolSize"])]

    def add_finds(self, drop_list):
        """Everything that one player might find, once."""
        known = set()
        for loot in self.finds(drop_list):
            if loot["id"] not in known and loot["type"] in ("Ability", "PrimaryWeapon", "SecondaryWeapon"):
                known.add(loot["id"])
                is_ability = loot["type"] == "Ability"
                record = loot["ability"]["id"] if is_ability else loot["weaponId"]
                self.later.append((self.add("templates/loot/Spawner"), "ability" if is_ability else "weapon", record))

    def finds(self, drop_list):
        lists = {r["id"]: r for r in self.content.load("resources/DataCollections/LootDropListCollection")["elements"]}
        loot = {r["id"]: r for r in self.content.load("resources/DataCollections/LootCollection")["elements"]}
        for entry in lists[drop_list]["dropList"]:
            if entry["type"] in ("List", "SmartList"):
                yield from self.finds(entry["lootDropList"])
            else:
                yield loot[entry["lootId"]]

    def add(self, path, numbers=None):
        """An object from that template: each part with an identity takes a number, and so many more as it reserves."""
        first = None
        for node in walk(self.content.template(path)):
            if not component(node, "NetworkIdentity"):
                continue
            thing = Thing((numbers or self.numbers).take(), node["name"], parts_of(node))
            if not numbers:
                self.numbers.next += reserved(node)
            self.things.append(thing)
            first = first or thing
        return first

    def add_effect(self, node, numbers):
        """A field that is seen may have an object of its own."""
        path = field(node, "_visualEffectTemplate")
        if path and component(self.content.template(path), "NetworkIdentity"):
            self.add(path, numbers)

    def add_weapon(self, record, numbers):
        path = self.weapons[record]["asset"]
        node = self.content.template(path)
        self.add(path, numbers)
        if butt := field(node, "_meleeWeaponId"):
            self.add_weapon(butt, numbers)
        end = numbers.next + reserved(node)
        while field(node, "_missileTemplate") and numbers.next < end:
            self.add_missile(field(node, "_missileTemplate"), numbers, field(node, "_targetEffectTemplate"))
        if hook := field(node, "_hookTemplate"):
            self.add_missile(hook, numbers)
        self.add_effect(node, numbers)
        numbers.next = max(numbers.next, end)

    def add_missile(self, path, numbers, marker=None):
        node = self.content.template(path)
        end = numbers.next + 1 + reserved(node)
        self.add(path, numbers)
        if cloud := field(node, "_gasCloudTemplate"):
            self.add_missile(cloud, numbers)
        self.add_effect(node, numbers)
        while field(node, "_childMissileTemplate") and numbers.next < end:
            self.add_missile(field(node, "_childMissileTemplate"), numbers)
        if marker:  # on the ground, where it will fall
            self.add(marker, numbers)
        numbers.next = max(numbers.next, end)

    def add_ability(self, record, numbers):
        path = self.abilities[record]["asset"]
        node = self.content.template(path)
        end = numbers.next + 1 + reserved(node)
        self.add(path, numbers)
        for c in node["components"]:
            for name, value in c.items():
                if name in ("_weaponId", "_downWeaponId", "_frontWeaponId", "_upWeaponId", "_detonatorWeaponId") and value:
                    self.add_weapon(value, numbers)
                while name in ("_mineTemplate", "_gasCloudTemplate") and numbers.next < end:
                    self.add_missile(value, numbers)

    def equip(self, character, loadout):
        """What a character carries and can be, by the numbers behind his own."""
        fists, numbers = 205, Numbers(character.number + 1)
        modifiers = self.heroes[loadout["hero"]].get("perk", {}).get("_modificators", [])

        def given(kind, name):
            return [m[name] for m in modifiers if name_of_class(m) == kind]

        for weapon in loadout["weapons"]:
            if weapon not in (0, fists):
                self.add_weapon(weapon, numbers)
        for ability in loadout["abilities"]:
            if ability:
                self.add_ability(ability, numbers)
        self.add("templates/characters/Ragdoll", numbers)
        if boss := loadout.get("boss"):
            next(thing for thing in self.things if thing.name == "BossGun").number = numbers.take()
            self.add_weapon(boss["airstrikeId"], numbers)
        self.add("templates/characters/Emotion", numbers)
        self.add_ability((given("DashLogicModificator", "_abiltyId") or [5])[0], numbers)
        for template in given("AddInjureLogic", "_controllableTemplate"):
            character.parts.append((TYPES["SyncCharacterInjureComponent"], {}))
            self.add(template, numbers)
        for ability in given("AddAbilityModificator", "_abiltyId"):
            self.add_ability(ability, numbers)
