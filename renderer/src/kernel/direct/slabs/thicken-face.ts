import { vecCross, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import { pointOnEdgeAt } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf, listOfShapes } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { squareFace } from "#kernel/operations/solids/square-face.ts";

import { simpleOffsetDistance } from "./simple-offset-distance.ts";

/** The solid between a face and where it lies when it is moved by the distance along its outward normal. */
export function thickenFace(
  { oc, diagonalOf }: Pick<KernelContext, "oc" | "diagonalOf">,
  face: TopoDS_Face,
  distance: number,
): TopoDS_Shape {
  const seam = edgesOf(oc, face).find((edge) => !oc.BRep_Tool.Degenerated(edge) && oc.BRep_Tool.IsClosed(edge, face));
  // The library can't close the ends of a solid round a whole cylinder, but it can those of its halves.
  const parts = seam ? splitAtSeam(oc, face, seam, 2 * diagonalOf(face)) : [face];
  return parts
    .map((part) => thickenOpenFace(oc, part, distance))
    .reduce((all, part) => booleanWithHistory(oc, "fuse", all, part).shape);
}

function thickenOpenFace(oc: Oc, face: TopoDS_Face, distance: number): TopoDS_Shape {
  const maker = new oc.BRepOffsetAPI_MakeThickSolid();
  maker.MakeThickSolidBySimple(face, simpleOffsetDistance(oc, face, distance));
  // Outwards the library makes a solid that is inside out.
  return distance > 0 ? maker.Shape().Reversed() : maker.Shape();
}

function splitAtSeam(oc: Oc, face: TopoDS_Face, seam: TopoDS_Edge, size: number): readonly TopoDS_Face[] {
  const point = pointOnEdgeAt(oc, seam, 0.5);
  const along = vecSub(pointOnEdgeAt(oc, seam, 0.51), pointOnEdgeAt(oc, seam, 0.49));
  const across = vecCross(along, faceNormalAt(oc, face, point) ?? [0, 0, 1]);
  const splitter = new oc.BRepAlgoAPI_Splitter();
  splitter.SetArguments(listOfShapes(oc, [face]));
  splitter.SetTools(listOfShapes(oc, [squareFace(oc, point, vecNormalize(across), size)]));
  splitter.SetNonDestructive(true);
  splitter.Build(new oc.Message_ProgressRange());
  return facesOf(oc, splitter.Shape());
}
