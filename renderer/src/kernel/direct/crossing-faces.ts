import { vecDot } from "#foundation/basics/math/vec3.ts";
import { areApart, roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { compoundOf, contains, listOfShapes } from "#kernel/library/shapes.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import type { BodyEdit } from "./body-edit.ts";

/**
 * Whether one of the faces cuts through a face that is not its neighbour, as a top does that sinks into a blind hole
 * from below, or a cone beside it has grown beyond its own tip. A tilt takes no notice of those, and neither does the
 * library's check.
 */
export function runsThroughOthers(
  { context: { oc }, topology }: Pick<BodyEdit, "context" | "topology">,
  moved: readonly number[],
): boolean {
  if (topology.faces.some((face) => passesItsTip(oc, face))) return true;
  const boxes = topology.faces.map((face) => roughBoxOf(oc, face));
  return moved.some((index) => {
    const own = new Set([index, ...adjacentFaceIndices(topology, index)]);
    const box = boxes[index];
    const near = topology.faces.filter((_, other) => {
      const otherBox = boxes[other];
      return box && otherBox && !own.has(other) && !areApart(box, otherBox);
    });
    if (near.length === 0) return false;
    const section = new oc.BRepAlgoAPI_Section();
    section.SetArguments(listOfShapes(oc, topology.faces.slice(index, index + 1)));
    section.SetTools(listOfShapes(oc, [compoundOf(oc, near)]));
    section.SetNonDestructive(true);
    section.Build(new oc.Message_ProgressRange());
    return section.IsDone() && contains(oc, section.Shape(), "TopAbs_EDGE");
  });
}

function passesItsTip(oc: Oc, face: TopoDS_Face): boolean {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  if (surface.GetType() !== "GeomAbs_Cone") return false;
  const around = (v: number) => toVec3(surface.DN(0, v, 1, 0));
  return vecDot(around(surface.FirstVParameter()), around(surface.LastVParameter())) < -1e-6;
}
