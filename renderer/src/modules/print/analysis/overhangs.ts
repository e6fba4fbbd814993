import { toDegrees, toRadians } from "#foundation/basics/math/angles.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import type { Facets } from "./facets.ts";
import type { PrintBodyInput } from "./print-body-input.ts";
import { byFaceKey, type FlaggedFace, type Overhangs } from "./print-report.ts";
import { selfSupportingFlanks, withoutFacing } from "./thread-teeth.ts";

/** What is at most this far above the lowest point lies on the plate. */
export const PLATE_TOLERANCE_MM = 0.01;
const ANGLE_SLACK_DEG = 0.01;
const FLAT_ON_PLATE = 0.999;

export interface AttitudeScore {
  readonly overhangAreaMm2: number;
  readonly heightMm: number;
  readonly contactAreaMm2: number;
}

/** Whether only an edge or a point would touch the plate. A round or slanted underside counts as an overhang. */
export const isBalancing = ({ overhangAreaMm2, contactAreaMm2 }: Omit<AttitudeScore, "heightMm">): boolean =>
  overhangAreaMm2 === 0 && contactAreaMm2 === 0;

/** `downward` is the sine of the overhang angle, `height` that of the triangle's middle above the plate. */
type OnOverhang = (triangle: number, downward: number, height: number) => void;

/** How a mesh stands on the plate when it is built along `up`. */
export function scoreAttitude(
  { positions, normals, indices }: Omit<BodyMesh, "triangleFaces">,
  facets: Facets,
  [x, y, z]: Vec3,
  thresholdDeg: number,
  onOverhang?: OnOverhang,
): AttitudeScore {
  const upward = (vectors: Float32Array | Float64Array, at: number): number =>
    x * (vectors[3 * at] ?? 0) + y * (vectors[3 * at + 1] ?? 0) + z * (vectors[3 * at + 2] ?? 0);
  let lowest = Infinity;
  let highest = -Infinity;
  for (let vertex = 0; 3 * vertex < positions.length; vertex++) {
    const height = upward(positions, vertex);
    lowest = Math.min(lowest, height);
    highest = Math.max(highest, height);
  }

  const limit = thresholdDeg >= 90 ? Infinity : Math.sin(toRadians(thresholdDeg + ANGLE_SLACK_DEG));
  let overhangAreaMm2 = 0;
  let contactAreaMm2 = 0;
  for (let triangle = 0; triangle < facets.areas.length; triangle++) {
    const downward = -upward(facets.normals, triangle);
    if (downward <= Math.min(limit, FLAT_ON_PLATE)) continue;
    const a = indices[3 * triangle] ?? 0;
    const b = indices[3 * triangle + 1] ?? 0;
    const c = indices[3 * triangle + 2] ?? 0;
    const heightA = upward(positions, a) - lowest;
    const heightB = upward(positions, b) - lowest;
    const heightC = upward(positions, c) - lowest;
    if (Math.max(heightA, heightB, heightC) <= PLATE_TOLERANCE_MM) {
      if (downward > FLAT_ON_PLATE) contactAreaMm2 += facets.areas[triangle] ?? 0;
      continue;
    }
    // The triangles of a 45° cone lean further than the cone; the normals at their corners are the cone's own.
    if (downward <= limit || -Math.min(upward(normals, a), upward(normals, b), upward(normals, c)) <= limit) continue;
    overhangAreaMm2 += facets.areas[triangle] ?? 0;
    onOverhang?.(triangle, downward, (heightA + heightB + heightC) / 3);
  }
  return { overhangAreaMm2, heightMm: Math.max(0, highest - lowest), contactAreaMm2 };
}

/** Support is counted down to the plate, whatever of the body lies between: an upper bound. */
export function overhangAnalysis(
  body: PrintBodyInput,
  facets: Facets,
  thresholdDeg: number,
): { readonly overhang: Overhangs; readonly supportVolume: number; readonly contactAreaMm2: number } {
  const { mesh, faces } = body;
  const facing = withoutFacing(facets, selfSupportingFlanks(body));
  const triangles: number[] = [];
  const angles: number[] = [];
  const flagged = new Map<number, FlaggedFace>();
  let supportVolume = 0;
  const score = scoreAttitude(mesh, facing, [0, 0, 1], thresholdDeg, (triangle, downward, height) => {
    const area = facets.areas[triangle] ?? 0;
    const angle = toDegrees(Math.asin(Math.min(1, downward)));
    supportVolume += area * downward * height;
    triangles.push(triangle);
    angles.push(angle);
    const face = mesh.triangleFaces[triangle] ?? 0;
    const known = flagged.get(face) ?? { faceKey: faces[face]?.key ?? `face#${face}`, area: 0, value: 0 };
    flagged.set(face, { faceKey: known.faceKey, area: known.area + area, value: Math.max(known.value, angle) });
  });
  const overhang = {
    areaMm2: score.overhangAreaMm2,
    totalAreaMm2: facets.totalArea,
    triangles: Uint32Array.from(triangles),
    angles: Float32Array.from(angles),
    faces: [...flagged.values()].toSorted((a, b) => b.area - a.area || byFaceKey(a, b)),
  };
  return { overhang, supportVolume, contactAreaMm2: score.contactAreaMm2 };
}
