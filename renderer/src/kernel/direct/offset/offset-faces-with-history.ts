import {
  anyPerpendicular,
  vecAdd,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { isFlatFace, faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessLibraryFails } from "#kernel/model/unless-it-fails.ts";
import { chainHistories } from "#kernel/operations/chain-histories.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { tiltFaces, type FaceTilt } from "../tilt-faces.ts";

export interface FaceOffset {
  readonly face: TopoDS_Face;
  /** In millimetres along the outward normal. */
  readonly distance: number;
}

/** In radians; the library ignores tilts that are much smaller. */
const SMALLEST_TILT = 1e-3;
/** In diagonals of the shape. The further away the lines lie about which a face turns, the less it leans on its way. */
const LONGEST_REACH = 20;

/**
 * Moves planar faces along their normals, and extends or trims their neighbours to meet them: each face is tilted about
 * a line in its plane and then back about a parallel one. Null for faces that are curved or run smoothly into others,
 * and where the moved faces leave no sound solid.
 */
export function offsetFacesWithHistory(
  context: KernelContext,
  shape: TopoDS_Shape,
  offsets: readonly FaceOffset[],
): OperationResult | null {
  const { oc, diagonalOf } = context;
  if (offsets.length === 0 || !offsets.every(({ face }) => isLoosePlane(context, shape, face))) return null;
  return unlessLibraryFails(context, () => {
    const turns = offsets.map((offset) => ({ face: offset.face, ...turnOf(context, offset, diagonalOf(shape)) }));
    const tilts = turns.map(({ face, along, point, angle }) => tilt(face, along, point, -angle));
    const tilted = tiltFaces(oc, shape, tilts);
    if (typeof tilted === "string") return null;

    const returns = turns.flatMap(({ face, along, point, angle, reach }) =>
      tilted.history.modified(face).map((successor) => {
        const leaning = oc.TopoDS.Face(successor);
        const { normal } = faceMidNormal(oc, leaning);
        const within = vecNormalize(vecSub(along, vecScale(normal, vecDot(along, normal))));
        return tilt(leaning, within, vecAdd(point, vecScale(within, reach)), angle);
      }),
    );
    const moved = tiltFaces(oc, tilted.shape, returns);
    if (typeof moved === "string" || !isPlausible(context, shape, moved.shape, offsets)) return null;
    return { shape: moved.shape, history: chainHistories(tilted.history, moved.history) };
  });
}

const tilt = (face: TopoDS_Face, pull: Vec3, neutralPoint: Vec3, angle: number): FaceTilt => ({
  face,
  pull,
  neutralPoint,
  angle,
});

/** The first line about which the face turns runs through the point, square to `along`; the second lies `reach` away. */
function turnOf({ oc }: Pick<KernelContext, "oc">, { face, distance }: FaceOffset, diagonal: number) {
  const { point, normal } = faceMidNormal(oc, face);
  const along = anyPerpendicular(normal);
  const reach = Math.min(LONGEST_REACH * diagonal, Math.abs(distance) / SMALLEST_TILT);
  return { along, point: vecSub(point, vecScale(along, reach / 2)), reach, angle: Math.asin(distance / reach) };
}

/** The library tilts faces that run smoothly into each other all together. */
function isLoosePlane(
  { oc, topologyOf }: Pick<KernelContext, "oc" | "topologyOf">,
  shape: TopoDS_Shape,
  face: TopoDS_Face,
): boolean {
  if (!isFlatFace(oc, face)) return false;
  const { faces, edges, faceEdges, edgeFaces, faceIndexOf } = topologyOf(shape);
  return (faceEdges[faceIndexOf(face)] ?? []).every((index) => {
    const edge = edges[index];
    const [first, second] = (edgeFaces[index] ?? []).map((neighbour) => faces[neighbour]);
    return !edge || !first || !second || oc.BRep_Tool.Continuity(edge, first, second) === "GeomAbs_C0";
  });
}

function isPlausible(
  { isSolidValid, volumeOf }: Pick<KernelContext, "isSolidValid" | "volumeOf">,
  before: TopoDS_Shape,
  after: TopoDS_Shape,
  offsets: readonly FaceOffset[],
): boolean {
  if (!isSolidValid(after)) return false;
  const growth = volumeOf(after) - volumeOf(before);
  if (offsets.every(({ distance }) => distance > 0)) return growth > 0;
  return !offsets.every(({ distance }) => distance < 0) || growth < 0;
}
