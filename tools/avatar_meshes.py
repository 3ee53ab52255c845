#!/usr/bin/env python3
"""Writes the meshes of the built-in avatars: assets/meshes/Woman.json, Man.json, Hands.json and what
they wear on their heads, and the bones of the hands, assets/templates/LeftHand.json and RightHand.json.
A body is made of tubes, each a row of rings that follow one bone or two. Change the measures below and
run it again."""
import json
import math
import re
import textwrap
from pathlib import Path

ASSETS = Path(__file__).resolve().parent.parent / "assets"
MESHES = ASSETS / "meshes"

# Metres; x to the body's right, y up, z forward. As in assets/templates/ZevPawn.json.
BONES = {
    "Hips": (0, 0.92, 0), "Spine": (0, 1.04, 0), "Chest": (0, 1.2, 0), "Neck": (0, 1.4, 0), "Head": (0, 1.48, 0),
    "LeftUpperArm": (-0.17, 1.34, 0), "LeftLowerArm": (-0.41, 1.34, 0), "LeftHand": (-0.63, 1.34, 0),
    "RightUpperArm": (0.17, 1.34, 0), "RightLowerArm": (0.41, 1.34, 0), "RightHand": (0.63, 1.34, 0),
    "LeftUpperLeg": (-0.09, 0.88, 0), "LeftLowerLeg": (-0.09, 0.49, 0.01), "LeftFoot": (-0.09, 0.09, -0.01),
    "RightUpperLeg": (0.09, 0.88, 0), "RightLowerLeg": (0.09, 0.49, 0.01), "RightFoot": (0.09, 0.09, -0.01),
}

# Of a right hand, seen from its wrist: where a finger begins, which way it points, and how long and thick
# its three parts are. Left ones are their reflections.
FINGERS = {
    "Thumb": ((0.036, -0.008, 0.034), (0.62, -0.06, 0.78), (0.034, 0.026, 0.022), 0.0135),
    "Index": ((0.098, 0, 0.033), (1, 0, 0.04), (0.028, 0.022, 0.019), 0.0118),
    "Middle": ((0.102, 0, 0.011), (1, 0, 0.01), (0.031, 0.024, 0.02), 0.0118),
    "Ring": ((0.098, 0, -0.011), (1, 0, -0.01), (0.028, 0.022, 0.019), 0.0115),
    "Pinky": ((0.089, 0, -0.032), (1, 0, -0.05), (0.022, 0.018, 0.016), 0.0105),
}


def joints(side, finger):
    """The places of a finger's four joints, the last one its tip, seen from the wrist."""
    start, way, lengths, _ = FINGERS[finger]
    s = 1 if side == "Right" else -1
    length = math.hypot(*way)
    distances = [sum(lengths[:i]) / length for i in range(4)]
    return [(s * (start[0] + way[0] * d), start[1] + way[1] * d, start[2] + way[2] * d) for d in distances]


def hand_bones(side):
    """What the mesh of the hands hangs on: the wrist, and three joints of each finger."""
    wrist = BONES[f"{side}Hand"]
    bones = {f"{side}Hand": wrist}
    for finger in FINGERS:
        for i, place in enumerate(joints(side, finger)[:3], 1):
            bones[f"{side}Hand{finger}{i}"] = tuple(a + b for a, b in zip(wrist, place))
    return bones


class Mesh:
    def __init__(self, bones=None):
        self.bones = bones or {}
        self.vertices, self.triangles, self.parts, self.pulls = [], [], [], []

    def part(self):
        """What follows gets the next material."""
        self.parts.append(len(self.triangles))

    def tube(self, rings, sides=8, along="y"):
        """Rings are (centre, width, depth, pull), from the foot of the tube to its head. A ring without
        width closes an end."""
        rows = []
        for centre, width, depth, pull in rings:
            corners = sides if width else 1
            rows.append([len(self.vertices) + i for i in range(corners)])
            for i in range(corners):
                angle = 2 * math.pi * i / sides
                a, b = width * math.sin(angle), depth * math.cos(angle)
                offset = {"y": (a, 0, b), "x": (0, b, a), "z": (b, a, 0)}[along]
                self.vertices.append([c + o for c, o in zip(centre, offset)])
                self.pulls.append(pull)
        for below, above in zip(rows, rows[1:]):
            for i in range(sides):
                a, b = below[i % len(below)], below[(i + 1) % len(below)]
                c, d = above[i % len(above)], above[(i + 1) % len(above)]
                if a != b:
                    self.triangles += [a, b, c]
                if c != d:
                    self.triangles += [b, d, c]

    def ball(self, centre, size, pull, rows=5, sides=8, tilt=0.0, lowest=-1.0):
        """An ellipsoid, or what lies above a share of its height."""
        rings = []
        first = math.asin(lowest)
        for i in range(rows + 1):
            angle = first + (math.pi / 2 - first) * i / rows
            ring = max(math.cos(angle), 0) if i < rows and (i > 0 or lowest > -1) else 0
            up = math.sin(angle) * size[1]
            rings.append(((centre[0], centre[1] + up, centre[2] + up * tilt), size[0] * ring, size[2] * ring, pull))
        self.tube(rings, sides)

    def write(self, name):
        numbers = {bone: i for i, bone in enumerate(self.bones)}
        data = {"type": "Mesh", "vertices": [[round(x, 3) for x in v] for v in self.vertices],
                "triangles": self.triangles, "parts": self.parts}
        if self.bones:
            data["pulls"] = [[x for bone, share in p.items() for x in (numbers[bone], share)] if len(p) > 1
                             else numbers[next(iter(p))] for p in self.pulls]
            data["intoBones"] = [[round(-x, 4) for x in place] for place in self.bones.values()]
        lines = []
        for key, value in data.items():
            text = f'"{key}": ' + json.dumps(value)
            lines += textwrap.wrap(text + ",", 118, break_on_hyphens=False, initial_indent="  ",
                                   subsequent_indent="    ")
        (MESHES / f"{name}.json").write_text("{\n" + "\n".join(lines)[:-1] + "\n}\n")
        print(name, len(self.triangles) // 3, "triangles")


def body(name, shoulders, waist, hips, arm):
    mesh = Mesh(BONES)
    sides = (("Left", -1), ("Right", 1))

    # Skin
    head = {"Head": 1}
    mesh.tube([((0, 1.36, 0), 0.05, 0.05, {"Neck": 1}), ((0, 1.5, 0.005), 0.045, 0.05, head)], 8)
    mesh.ball((0, 1.6, 0.01), (0.125, 0.15, 0.135), head, 8, 12)
    for side, s in sides:
        mesh.ball((s * 0.125, 1.59, 0), (0.02, 0.035, 0.025), head, 3, 5)
        lower = {f"{side}LowerArm": 1}
        elbow = {f"{side}UpperArm": 0.5, f"{side}LowerArm": 0.5}
        wrist = {f"{side}LowerArm": 0.5, f"{side}Hand": 0.5}
        rings = [((s * 0.38, 1.34, 0), arm * 0.9, arm * 0.9, elbow), ((s * 0.5, 1.34, 0), arm * 0.9, arm * 0.85, lower),
                 ((s * 0.625, 1.34, 0), arm * 0.65, arm * 0.6, wrist)]
        mesh.tube(rings if s > 0 else rings[::-1], 6, "x")

    # Top
    mesh.part()
    mesh.tube([((0, 0.92, 0), hips * 1.06, 0.126, {"Hips": 1}), ((0, 1.01, 0), waist * 1.07, 0.108, {"Hips": 0.5, "Spine": 0.5}),
               ((0, 1.1, 0), waist, 0.1, {"Spine": 1}), ((0, 1.22, 0.005), shoulders * 0.95, 0.115, {"Chest": 1}),
               ((0, 1.33, 0), shoulders, 0.1, {"Chest": 1}), ((0, 1.39, -0.005), shoulders * 0.72, 0.08, {"Chest": 1}),
               ((0, 1.425, 0), 0.062, 0.062, {"Chest": 0.5, "Neck": 0.5})], 10)
    for side, s in sides:
        chest, upper = {"Chest": 1}, {f"{side}UpperArm": 1}
        shoulder = {"Chest": 0.5, f"{side}UpperArm": 0.5}
        elbow = {f"{side}UpperArm": 0.6, f"{side}LowerArm": 0.4}
        rings = [((s * 0.1, 1.325, 0), arm * 1.3, arm * 1.3, chest), ((s * 0.155, 1.33, 0), arm * 1.4, arm * 1.4, shoulder),
                 ((s * 0.21, 1.335, 0), arm * 1.35, arm * 1.3, upper), ((s * 0.4, 1.34, 0), arm * 1.25, arm * 1.2, elbow),
                 ((s * 0.4, 1.34, 0), arm * 0.8, arm * 0.8, elbow)]
        mesh.tube(rings if s > 0 else rings[::-1], 8, "x")

    # Bottom
    mesh.part()
    mesh.tube([((0, 0.8, 0), 0, 0, {"Hips": 1}), ((0, 0.83, 0), hips * 0.8, 0.095, {"Hips": 1}),
               ((0, 0.9, 0), hips, 0.115, {"Hips": 1}), ((0, 0.94, 0), hips * 0.93, 0.105, {"Hips": 1})], 10)
    for side, s in sides:
        x = s * 0.09
        upper, lower = {f"{side}UpperLeg": 1}, {f"{side}LowerLeg": 1}
        hip, knee = {"Hips": 0.5, f"{side}UpperLeg": 0.5}, {f"{side}UpperLeg": 0.5, f"{side}LowerLeg": 0.5}
        mesh.tube([((x, 0.12, -0.01), 0.045, 0.045, lower), ((x, 0.12, -0.01), 0.062, 0.066, lower),
                   ((x, 0.3, 0), 0.062, 0.068, lower), ((x, 0.49, 0.005), 0.064, 0.07, knee),
                   ((x, 0.7, 0), 0.078, 0.088, upper), ((x * 0.9, 0.82, 0), 0.083, 0.1, hip),
                   ((x * 0.7, 0.9, 0), 0.07, 0.09, {"Hips": 1})], 8)

    # Shoes
    mesh.part()
    for side, s in sides:
        x, foot = s * 0.09, {f"{side}Foot": 1}
        mesh.tube([((x, 0.045, -0.075), 0, 0, foot), ((x, 0.05, -0.065), 0.045, 0.04, foot),
                   ((x, 0.062, -0.01), 0.058, 0.048, foot), ((x, 0.045, 0.07), 0.042, 0.054, foot),
                   ((x, 0.035, 0.13), 0.032, 0.045, foot), ((x, 0.03, 0.155), 0, 0, foot)], 8, "z")

    # Face
    mesh.part()
    for _, s in sides:
        mesh.ball((s * 0.047, 1.612, 0.127), (0.0135, 0.021, 0.012), head, 4, 6)
    smile = [(0.045 * t, 1.548 + 0.016 * t * t, 0.1325 - 0.012 * t * t) for t in (-1, -0.5, 0, 0.5, 1)]
    mesh.tube([(p, 0.004, 0.004, head) for p in smile], 4, "x")
    mesh.write(name)


def hands():
    mesh = Mesh(hand_bones("Left") | hand_bones("Right"))
    for side, s in (("Left", -1), ("Right", 1)):
        x, y, z = BONES[f"{side}Hand"]
        palm = {f"{side}Hand": 1}
        rings = [((x + s * a, y, z), width, depth, palm) for a, width, depth in
                 ((-0.014, 0, 0), (-0.012, 0.024, 0.022), (0.012, 0.031, 0.023), (0.045, 0.045, 0.023),
                  (0.088, 0.045, 0.019), (0.107, 0.041, 0.012), (0.11, 0, 0))]
        mesh.tube(rings if s > 0 else rings[::-1], 8, "x")
        for finger, (*_, thick) in FINGERS.items():
            places = [(x + a, y + b, z + c) for a, b, c in joints(side, finger)]
            parts = [{f"{side}Hand{finger}{i}": 1} for i in (1, 2, 3)]
            between = [{bone: 0.5 for part in parts[i:i + 2] for bone in part} for i in (0, 1)]
            rings = [(places[0], thick, thick, parts[0]), (places[1], thick, thick, between[0]),
                     (places[2], thick * 0.95, thick * 0.95, between[1]),
                     (tuple(a * 0.25 + b * 0.75 for a, b in zip(places[2], places[3])), thick * 0.85, thick * 0.85, parts[2]),
                     (places[3], 0, 0, parts[2])]
            if finger == "Thumb":
                mesh.tube(rings, 6, "z")
            else:
                mesh.tube(rings if s > 0 else rings[::-1], 6, "x")
    mesh.write("Hands")


def hand_template(side):
    """Bones with the names that avatar::RpmHandDriver knows."""
    def bones(finger, i, above):
        place = joints(side, finger)[i - 1]
        bone = {"name": f"{side}Hand{finger}{i}", "position": [round(b - a, 4) for a, b in zip(above, place)]}
        if i < 4:
            bone["children"] = [bones(finger, i + 1, place)]
        return bone

    hand = {"name": f"{side}Hand", "children": [bones(finger, 1, (0, 0, 0)) for finger in FINGERS]}
    text = json.dumps({"objects": [hand]}, indent=2)
    text = re.sub(r"\[[^][{}]+\]", lambda numbers: f"[{', '.join(numbers[0][1:-1].replace(',', ' ').split())}]", text)
    (ASSETS / f"templates/{side}Hand.json").write_text(text + "\n")


def hair(name, build):
    mesh = Mesh()
    build(mesh)
    x, y, z = BONES["Head"]
    mesh.vertices = [[a - x, b - y, c - z] for a, b, c in mesh.vertices]
    mesh.write(name)


def short(mesh):
    mesh.ball((0, 1.615, -0.012), (0.138, 0.158, 0.142), None, 5, 12, -0.1, 0.12)
    mesh.ball((0, 1.58, -0.04), (0.128, 0.14, 0.112), None, 6, 10)


def long(mesh):
    short(mesh)
    mesh.tube([((0, 1.36, -0.09), 0, 0, None), ((0, 1.38, -0.09), 0.09, 0.03, None), ((0, 1.48, -0.08), 0.125, 0.055, None),
               ((0, 1.6, -0.055), 0.138, 0.09, None), ((0, 1.68, -0.04), 0.1, 0.08, None), ((0, 1.7, -0.04), 0, 0, None)], 10)


def bun(mesh):
    short(mesh)
    mesh.ball((0, 1.79, -0.07), (0.058, 0.055, 0.058), None, 6, 8)


def cap(mesh):
    mesh.ball((0, 1.64, -0.005), (0.15, 0.145, 0.155), None, 5, 12, 0, 0.1)
    mesh.tube([((0, 1.655, 0.1), 0.012, 0.12, None), ((0, 1.645, 0.19), 0.009, 0.1, None),
               ((0, 1.635, 0.24), 0.005, 0.05, None), ((0, 1.63, 0.25), 0, 0, None)], 8, "z")


if __name__ == "__main__":
    MESHES.mkdir(exist_ok=True)
    body("Woman", shoulders=0.15, waist=0.118, hips=0.162, arm=0.038)
    body("Man", shoulders=0.178, waist=0.138, hips=0.152, arm=0.044)
    hands()
    for side in ("Left", "Right"):
        hand_template(side)
    hair("HairShort", short)
    hair("HairLong", long)
    hair("HairBun", bun)
    hair("Cap", cap)
