"""Builds and meshes the fluted knob with FreeCAD for every height that it reads, and answers its volume."""

import math
import sys

sys.path.append("/usr/lib/freecad-python3/lib")
import FreeCAD
import MeshPart
import Part

FLUTES = 8


def disc(x, y, radius):
    return Part.Face(Part.Wire(Part.makeCircle(radius, FreeCAD.Vector(x, y, 0))))


def knob(height):
    up = FreeCAD.Vector(0, 0, height)
    places = [2 * math.pi * flute / FLUTES for flute in range(FLUTES)]
    flutes = [disc(19 * math.cos(angle), 19 * math.sin(angle), 3).extrude(up) for angle in places]
    solid = disc(0, 0, 18).extrude(up).cut(flutes).removeSplitter()
    # The straight edges of the disc and the flutes are their ridges, but for seams, which have one face only.
    ridges = [
        edge
        for edge in solid.Edges
        if edge.Curve.TypeId == "Part::GeomLine" and len(solid.ancestorsOfType(edge, Part.Face)) == 2
    ]
    solid = solid.makeFillet(1, ridges)
    solid = solid.makeFillet(0.5, [edge for edge in solid.Edges if edge.BoundBox.ZMin > height - 1e-6])
    return solid.cut(disc(0, 0, 3).extrude(FreeCAD.Vector(0, 0, 8))).removeSplitter()


for line in sys.stdin:
    solid = knob(float(line))
    MeshPart.meshFromShape(Shape=solid, LinearDeflection=1 / 64, AngularDeflection=0.15)
    print(solid.Volume, flush=True)
