#!/usr/bin/env python3
"""Films weapons and abilities in use for the start screen: scripts/film_equipment.py [NAME...], all without names.
"Fight" and "Ability" are pages of "How to play"; the others, "Move" and "Team", are taken from matches.

Whoever changes how people, weapons or effects look records them anew. Each film has a stage of its own, which says
who carries what, against whom, and when he presses. Needs build/dev/client and ImageMagick.
"""
import json
import os
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor

SIZE = "432x243"  # as large as it is shown in a window of 1920x1080
PART = "656x369+312+186"  # of a picture of 1280x720
SCENES = "content/scenes/devtools"
CASTOR, MAREN, BOLT, ILKA, GRIMM, SABLE = range(1, 7)


def person(hero, weapon=0, **more):
    data = {"hero": {"id": hero, "level": 1, "skinId": hero}, **more}
    return {**data, "primaryWeapon": {"id": weapon}} if weapon else data


def victim(x, z, hero=MAREN, weapon=0):
    spawner = {"class": "Game::CharacterSpawner", "spawnData": person(hero, weapon)}
    return {"template": "devtools/scenes/Victim", "position": [x, 0.05, z], "components": [spawner]}


def block(x, z, size, color=(0.6, 0.66, 0.76, 1), material="Concrete"):
    look = {"class": "Engine::ShapeRenderer", "sharedMaterial": "materials/" + material, "color": color}
    place = {"position": [x, size[1] / 2, z], "scale": size}
    return {"template": "templates/levels/Block", **place, "components": [look]}


ROW = [victim(-2, 3), victim(0, 4), victim(2, 3)]
COVER = [block(0, 0.4, [5, 1.55, 0.5])]
WALLS = [block(x, 0.6, [2.4, 2.6, 0.4]) for x in (-1.7, 1.7)]
CRATES = [block(x, z, [1.1, 1.1, 1.1], (0.85, 0.62, 0.38, 1), "Planks")
          for x, z in ((-2.1, -1), (2.1, 1), (-2.1, 4), (2.1, 7), (-2.1, 10), (2.1, 14), (-2.1, 18), (2.1, 22))]

PAGE = {"size": "480x270", "part": "853x480+213+116", "folder": ""}


def film(hero, weapon=0, ability=0, others=(), things=(), press=0, speed=0, start=0.8, size=SIZE, part=PART,
         folder="equipment/"):
    """Seconds: when the ability is pressed, and when the film begins."""
    return locals()


FILMS = {
    "Rifle": film(CASTOR, 1, others=ROW),
    "SMG": film(MAREN, 2, others=ROW),
    "Shotgun": film(BOLT, 3, others=ROW),
    "Sniper": film(SABLE, 4, others=ROW),
    "MachineGun": film(GRIMM, 5, others=ROW),
    "Carbine": film(ILKA, 9, others=ROW),
    "FragGrenade": film(CASTOR, 1, 1, ROW, COVER, press=2, start=1.7),
    "Fight": film(CASTOR, 1, others=ROW, **PAGE),
    "Ability": film(CASTOR, 1, 1, ROW, COVER, press=2, start=1.7, **PAGE),
    "SmokeGrenade": film(MAREN, 2, 2, ROW, COVER, press=2, start=1.7),
    "MedKit": film(MAREN, 2, 3, [victim(0, 3, BOLT, 7)], press=3.3, start=2.6),
    "Vanish": film(SABLE, 4, 4, [victim(-3.4, -2.5), victim(3.4, -2.5)], press=1.9, start=1.6),
    "Sprint": film(CASTOR, 1, 5, things=CRATES, press=1.9, speed=1, start=1.5),
    "Roll": film(MAREN, 2, 9400, things=CRATES, press=1.9, speed=1, start=1.5),
    "Leap": film(BOLT, 3, 10, [victim(-3, 1.2), victim(3, 1.2), victim(0.2, 3.4)], press=1.9, start=1.7),
    "Scanner": film(ILKA, 9, 11, [victim(-1.6, 2), victim(1.6, 2.6)], WALLS, press=2.1, start=1.7),
    "Shockwave": film(BOLT, 3, 24, [victim(-2.6, -4.2), victim(2.6, -4.4), victim(-2.2, -7)], press=2, start=1.7),
    "LastWord": film(GRIMM, 0, 16, [victim(-0.35, -3.3, CASTOR, 3), victim(0.5, -3.2, BOLT, 3)], start=0.9),
}


# A match's level, its seed and the second in which the film begins.
MATCHES = {"Move": ("Yard", 1, 2), "Team": ("HarborPoint", 9, 13)}


def write(file, content):
    with open(file, "w", encoding="utf-8") as out:
        json.dump(content, out)


def record(name):
    plan = FILMS[name]
    scene, sequence = f"Film{name}", f"Film{name}Input"
    hero = person(plan["hero"], plan["weapon"], inputSequence=f"scenes/devtools/{sequence}")
    if plan["ability"]:
        hero["firstAbility"] = {"id": plan["ability"]}
    inputs = {"class": "Game::CharacterInputSequence", "_inputs": [{"timing": 0, "input": {"speed": plan["speed"]}}]}
    if plan["press"]:
        time = int(1000 * plan["press"])
        inputs["_actionInputs"] = [{"timing": time, "input": {"firstAbilityButton": True}},
                                   {"timing": time + 100, "input": {}}]
    others = plan["others"] or [victim(14, 30)]  # a match needs two sides
    names = [f"Victim{i}" for i in range(len(others))]
    battle = {"class": "Game::BattleManager", "_gameLogic": "@Stage/GameLogic", "_killTrigger": "@Stage/GameLogic",
              "_assistTrigger": "@Stage/GameLogic", "_sceneLevelId": 1, "_offlineSpawner": "@Hero",
              "_spawners": ["@Hero"] + [f"@Victims/{other}" for other in names], "_lowestHeight": -1}
    spawner = {"class": "Game::CharacterSpawner", "teamId": "GANG", "_ignoreIncomeData": True,
               "_characterTemplate": "templates/characters/Operator", "spawnData": hero}
    objects = [{"name": "Stage", "template": "devtools/scenes/Stage"},
               {"name": "Hero", "position": [0, 0.05, -5], "components": [spawner]},
               {"name": "Victims", "children": [{"name": n, **other} for n, other in zip(names, others)]},
               {"name": "BattleManager", "components": [battle]}]
    objects += [{"name": f"Thing{i}", **thing} for i, thing in enumerate(plan["things"])]
    files = [f"{SCENES}/{scene}.json", f"{SCENES}/{sequence}.json"]
    write(files[0], {"objects": objects})
    write(files[1], inputs)
    try:
        take(f"devtools/{scene}", 1, plan["start"], plan, name)
    finally:
        for file in files:
            os.remove(file)


def take(level, seed, start, look, name):
    target = f"content/videos/{look['folder']}{name}"
    with tempfile.TemporaryDirectory() as folder:
        subprocess.run(["build/dev/client", "--seed", str(seed), "--level", level, "--film", folder, "--at", str(start)],
                       check=True, stdout=subprocess.DEVNULL, env={**os.environ, "XDG_DATA_HOME": f"{folder}/data"})
        pictures = sorted(f"{folder}/{file}" for file in os.listdir(folder) if file.endswith(".png"))
        subprocess.run(["montage", *pictures, "-crop", look["part"], "+repage", "-resize", look["size"] + "!",
                        "-tile", "6x", "-geometry", "+0+0", f"{folder}/all.miff"], check=True)
        subprocess.run(["convert", f"{folder}/all.miff", "+dither", "-colors", "255", f"PNG8:{target}Texture.png"],
                       check=True)
    write_clip(target)
    print(name, flush=True)


def write_clip(target):
    texture = target.removeprefix("content/")
    with open(target + ".json", "w", encoding="utf-8") as out:
        out.write('{\n    "class": "Engine::VideoClip",\n' f'    "texture": "{texture}Texture",\n'
                  '    "columns": 6,\n    "rows": 4,\n    "frameCount": 24,\n    "frameRate": 8\n}\n')


if __name__ == "__main__":
    os.chdir(os.path.join(os.path.dirname(os.path.abspath(__file__)), ".."))
    with ThreadPoolExecutor(4) as pool:
        list(pool.map(lambda name: take(*MATCHES[name], PAGE, name) if name in MATCHES else record(name),
                      sys.argv[1:] or [*FILMS, *MATCHES]))
