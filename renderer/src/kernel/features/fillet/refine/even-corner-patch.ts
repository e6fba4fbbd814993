import { toDegrees } from "#foundation/basics/math/angles.ts";
import {
  vecAdd,
  vecCross,
  vecDistance,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
} from "#foundation/basics/math/vec3.ts";
import { curveEnds, pointOnEdgeAt, sampleEdges, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt, nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";

import type { PatchBorder } from "./corner-patch.ts";

/** How far a patch may miss the faces around it: as a share of its size, and in radians. */
const POSITION_LIMIT = 1e-3;
const ANGLE_LIMIT = 0.01;
const SAMPLES = 17;
/** How far inside the borders the guides lie, as a share of the setback. */
const GUIDE_OFFSET = 0.05;
/** The stretch of a border that its guide accompanies; nearer to the ends guides would cross. */
const GUIDE_POSITIONS = Array.from({ length: 9 }, (_, index) => 0.15 + (0.7 * index) / 8);

/** The library takes the number of a continuity for the order of the derivatives that are to match. */
const ORDER = { position: "GeomAbs_C0", direction: "GeomAbs_G1", curvature: "GeomAbs_C1" } as const;

interface Plate {
  readonly order: keyof typeof ORDER;
  readonly start?: TopoDS_Face;
  readonly guides?: readonly TopoDS_Edge[];
}

/** A face between the borders that goes on bending as the faces beyond them do. */
export function patchEvenCorner(
  { oc, fail, isFailure, describeError }: Pick<KernelContext, "oc" | "fail" | "isFailure" | "describeError">,
  borders: readonly PatchBorder[],
  setback: number,
): TopoDS_Face {
  const chords = borders.map(({ edge }) => vecDistance(...curveEnds(oc, edge)));
  const size = Math.max(1e-3, ...chords);
  const fill = (plate: Plate) => fillBorders(oc, borders, size, plate);
  // The first matches the bends ten times better, but can swing out in slanted corners. The second is held by guides.
  const ways = [
    () => fill({ order: "curvature" }),
    () =>
      fill({
        order: "direction",
        start: fill({ order: "position" }),
        guides: borders.flatMap((border) => guideOf(oc, border, GUIDE_OFFSET * setback) ?? []),
      }),
  ];
  let problem = "";
  for (const way of ways) {
    try {
      const patch = way();
      const { position, angle } = deviationOf(oc, patch, borders);
      if (position <= POSITION_LIMIT * size && angle <= ANGLE_LIMIT) return patch;
      const degrees = toDegrees(angle);
      problem = `does not meet its fillets (${position.toExponential(1)} mm, ${degrees.toFixed(2)}°)`;
    } catch (error) {
      if (isFailure(error)) throw error;
      problem = `did not converge (${describeError(error)})`;
    }
  }
  return fail(`Fillet failed: the G2 corner patch ${problem}; try a larger setback`);
}

function fillBorders(oc: Oc, borders: readonly PatchBorder[], size: number, plate: Plate): TopoDS_Face {
  const { order, start, guides = [] } = plate;
  const degree = order === "curvature" ? 4 : 3;
  const maker = new oc.BRepOffsetAPI_MakeFilling(degree, 15, 2, false, 1e-5, 1e-5 * size, 1e-3, 0.01 / size, 9, 24);
  if (start) maker.LoadInitSurface(start);
  for (const { edge, face } of borders) maker.Add(edge, face, ORDER[order], true);
  for (const guide of guides) maker.Add(guide, ORDER.position, false);
  maker.Build(new oc.Message_ProgressRange());
  return oc.TopoDS.Face(maker.Shape());
}

/** The middle of the border, moved straight on from its face into the corner: a patch through it sets out unbent. */
function guideOf(oc: Oc, { edge, face }: PatchBorder, offset: number): TopoDS_Edge | null {
  const middle = pointOnEdgeAt(oc, edge, 0.5);
  const normal = faceNormalAt(oc, face, middle);
  if (!normal) return null;
  const along = vecSub(pointOnEdgeAt(oc, edge, 0.51), pointOnEdgeAt(oc, edge, 0.49));
  const across = vecScale(vecNormalize(vecCross(normal, along)), offset);
  const isAway =
    pointToShapeDistance(oc, vecAdd(middle, across), face) > pointToShapeDistance(oc, vecSub(middle, across), face);
  const points = GUIDE_POSITIONS.map((at) => vecAdd(pointOnEdgeAt(oc, edge, at), vecScale(across, isAway ? 1 : -1)));
  const curve = interpolatedCurve(oc, points, GUIDE_POSITIONS);
  return curve && new oc.BRepBuilderAPI_MakeEdge(curve).Edge();
}

/** Of the finished face: the library's own figures are those of the plate that it only approximates. */
function deviationOf(oc: Oc, patch: TopoDS_Face, borders: readonly PatchBorder[]) {
  const surface = oc.BRep_Tool.Surface(patch);
  let [position, sine] = [0, 0];
  for (const { edge, face } of borders) {
    for (const point of sampleEdges(oc, [edge], SAMPLES)) {
      const nearest = nearestParameters(oc, surface, point);
      if (!nearest) throw new Error("its surface does not reach a border");
      const [place, alongU, alongV] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
      surface.D1(...nearest, place, alongU, alongV);
      const own = vecNormalize(vecCross(toVec3(alongU), toVec3(alongV)));
      position = Math.max(position, vecDistance(toVec3(place), point));
      sine = Math.max(sine, vecLength(vecCross(own, faceNormalAt(oc, face, point) ?? own)));
    }
  }
  return { position, angle: Math.asin(Math.min(1, sine)) };
}
