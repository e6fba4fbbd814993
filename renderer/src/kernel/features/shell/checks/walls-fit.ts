import type { Bnd_Box } from "replicad-opencascadejs";

import { vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { libraryBoxOf } from "#kernel/library/geometry/boxes.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { OFFSET_TOLERANCE } from "#kernel/operations/offset-shape.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";

/** In mm²; measuring the volume below a smaller face can take the library minutes. */
const SMALLEST_FACE = 1e-9;

/** For each face of the solid the numbers of the faces that were made of it on the other side of the wall. */
export type Walls = readonly (readonly number[])[];

export function wallsOf(
  { topologyOf }: Pick<KernelContext, "topologyOf">,
  solid: NamedShape,
  result: TopoDS_Shape,
  history: OperationHistory,
): Walls {
  const { faceIndexOf } = topologyOf(result);
  return topologyOf(solid.shape).faces.map((face) =>
    history
      .generated(face)
      .map(faceIndexOf)
      .filter((index) => index >= 0),
  );
}

/**
 * Whether the result is sound and each wall as thick as asked everywhere. Where there is no room, the library may turn
 * a round wall inside out or run one wall through another, and call the result valid.
 */
export function wallsFit(
  context: KernelContext,
  solid: NamedShape,
  openFaces: ReadonlySet<number>,
  result: NamedShape,
  walls: Walls,
  thickness: number,
): boolean {
  const { oc, topologyOf, isSolidValid } = context;
  if (!result.faces.every(({ area }) => area > SMALLEST_FACE) || !isSolidValid(result.shape)) return false;

  const skin = topologyOf(solid.shape);
  const resultFaces = topologyOf(result.shape).faces;
  const boxes = skin.faces.map((face) => libraryBoxOf(oc, face));
  const least = thickness - 2 * OFFSET_TOLERANCE;
  const isFar = (index: number, wall: TopoDS_Face, box: Bnd_Box): boolean => {
    const [face, faceBox] = [skin.faces[index], boxes[index]];
    return !face || !faceBox || faceBox.Distance(box) >= least || distanceBetween(oc, face, wall) >= least;
  };
  return skin.faces.every((face, index) => {
    const near = new Set([index, ...openFaces, ...adjacentFaceIndices(skin, index)]);
    const others = [...skin.faces.keys()].filter((other) => !near.has(other));
    return (walls[index] ?? []).every((position) => {
      const wall = resultFaces[position];
      if (!wall) return true;
      const box = libraryBoxOf(oc, wall);
      return liesBehind(oc, face, wall, thickness) && others.every((other) => isFar(other, wall, box));
    });
  });
}

/** Whether the way through the wall leads to the face: it leads away from it when the wall is inside out. */
function liesBehind(oc: Oc, face: TopoDS_Face, wall: TopoDS_Face, thickness: number): boolean {
  const { point, normal } = faceMidNormal(oc, wall);
  const opposite = new oc.gp_Pnt(...vecSub(point, vecScale(normal, thickness)));
  const place = new oc.GeomAPI_ProjectPointOnSurf(opposite, oc.BRep_Tool.Surface(face), "Extrema_ExtAlgo_Grad");
  return place.NbPoints() === 0 || place.LowerDistance() < 2 * OFFSET_TOLERANCE;
}

function distanceBetween(oc: Oc, first: TopoDS_Face, second: TopoDS_Face): number {
  try {
    return nearestPlaces(oc, first, second)?.Value() ?? Infinity;
  } catch (error) {
    // The library gives up between some round faces; whoever asked for the shell looks at all its walls once more.
    if (endsAttempts(oc, error)) throw error;
    return Infinity;
  }
}
