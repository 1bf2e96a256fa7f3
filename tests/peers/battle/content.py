"""The game's content as data: what the parts of a template carry once all that it builds upon is taken together."""
import functools
import json
import os


def without_comments(text):
    kept, i, is_quoted = [], 0, False
    while i < len(text):
        if is_quoted and text[i] == "\\":
            kept.append(text[i:i + 2])
            i += 2
            continue
        if text[i] == '"':
            is_quoted = not is_quoted
        if not is_quoted and text.startswith("//", i):
            i = text.find("\n", i)
        kept.append(text[i])
        i += 1
    return "".join(kept)


def name_of_class(component):
    return component["class"].split("::")[-1]


def component(node, name):
    """The node's first component of that class, or None."""
    return next((c for c in node["components"] if name_of_class(c) == name), None)


def walk(node):
    yield node
    for child in node["children"]:
        yield from walk(child)


def merged(before, changes):
    """Components of a template with what the place that uses it says otherwise."""
    components = [dict(c) for c in before]
    for change in changes:
        same = next((c for c in components if name_of_class(c) == name_of_class(change)), None)
        if same is None:
            components.append(dict(change))
        else:
            same.update({key: value for key, value in change.items() if key != "class"})
    return components


class Content:
    def __init__(self, folder):
        self.folder = folder

    @functools.lru_cache(None)
    def load(self, path):
        with open(os.path.join(self.folder, path + ".json"), encoding="utf-8") as file:
            return json.loads(without_comments(file.read()))

    def records(self, kind):
        return {record["id"]: record for record in self.load(f"resources/DataCollections/{kind}DataCollection")["elements"]}

    @functools.lru_cache(None)
    def template(self, path):
        return self.whole(self.load(path))

    def whole(self, node):
        """{name, components, children}, with those of the node's template."""
        base = self.template(node["template"]) if "template" in node else {"components": [], "children": []}
        own = node.get("components", [])
        if isinstance(own, dict):
            own = [dict(fields, **{"class": name}) for name, fields in own.items()]
        children = [dict(child) for child in base["children"]]
        added = node.get("children", [])
        if isinstance(added, dict):
            added = [dict(fields, name=name) for name, fields in added.items()]
        for child in added:
            place = next((i for i, other in enumerate(children) if other["name"] == child.get("name")), None)
            if place is None:
                children.append(self.whole(child))
                continue
            before, new = children[place], self.whole(child)
            children[place] = {"name": before["name"],
                               "components": merged(before["components"], new["components"]),
                               "children": before["children"] + new["children"]}
        return {"name": node.get("name", base.get("name")), "components": merged(base["components"], own),
                "children": children}
