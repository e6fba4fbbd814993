import {
  footOnPlane,
  vecAcross,
  vecAdd,
  vecDot,
  vecLength,
  vecMidpoint,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { FaceIdentity, FaceName } from "#kernel/topology/face-record.ts";

import type { Taper } from "./taper.ts";

/** A round wall that runs smoothly into those beside it. Its points lie in the neutral plane of the taper. */
export interface Rounding {
  readonly name: FaceName;
  readonly radius: number;
  readonly centre: Vec3;
  /** Where the walls beside it would meet. */
  readonly corner: Vec3;
  readonly sides: readonly [RoundingSide, RoundingSide];
}

/** The way from an end of the rounding to the corner, along the wall beside it. */
export interface RoundingSide {
  readonly start: Vec3;
  /** The centre of that wall where it is round itself. */
  readonly centre?: Vec3;
}

const SAME_DIRECTION = 1 - 1e-8;
/** In millimetres. */
const SAME_POINT = 1e-10;
const MAX_ROUNDS = 20;

/** Nothing for any other wall of the prism. */
export function roundingAt(
  { topologyOf }: Pick<KernelContext, "topologyOf">,
  { shape, faces }: NamedShape,
  index: number,
  { pull, neutralPoint }: Taper,
): Rounding | undefined {
  const wall = faces[index];
  if (wall?.id.type !== "cylinder") return undefined;
  const centre = footOnPlane(wall.id.point, neutralPoint, pull);
  const topology = topologyOf(shape);
  const [one, other] = (topology.faceEdges[index] ?? []).flatMap((edge) => {
    const geometry = topology.edgeGeoms[edge];
    const id = faces[faceBeyond(topology, edge, index)]?.id;
    if (geometry?.curve !== "line" || !id || id.type === "other") return [];
    const start = footOnPlane(geometry.midpoint, neutralPoint, pull);
    const { normal } = nearestOn(id, start, pull);
    const isSmooth = Math.abs(vecDot(normal, vecNormalize(vecSub(start, centre)))) > SAME_DIRECTION;
    return isSmooth ? { id, start } : [];
  });
  if (!one || !other) return undefined;
  const corner = meetingOf(one.id, other.id, vecMidpoint(one.start, other.start), pull);
  // The walls beside more than half a circle meet behind it.
  if (!corner || vecDot(vecSub(wall.centroid, centre), vecSub(corner, centre)) <= 0) return undefined;
  const sideOf = ({ id, start }: typeof one): RoundingSide =>
    id.type === "plane" ? { start } : { start, centre: footOnPlane(id.point, neutralPoint, pull) };
  return { name: wall, radius: wall.id.radius, centre, corner, sides: [sideOf(one), sideOf(other)] };
}

type Wall = Exclude<FaceIdentity, { readonly type: "other" }>;

/** Steps from the point to where both walls would be if they were flat, until they are there. */
function meetingOf(one: Wall, other: Wall, from: Vec3, pull: Vec3): Vec3 | undefined {
  let point = from;
  for (let round = 0; round < MAX_ROUNDS; round++) {
    const [a, b] = [nearestOn(one, point, pull), nearestOn(other, point, pull)];
    if (Math.abs(a.gap) + Math.abs(b.gap) < SAME_POINT) return point;
    const cosine = vecDot(a.normal, b.normal);
    const alongA = vecScale(a.normal, (a.gap - cosine * b.gap) / (1 - cosine ** 2));
    const alongB = vecScale(b.normal, (b.gap - cosine * a.gap) / (1 - cosine ** 2));
    point = vecAdd(point, vecAdd(alongA, alongB));
  }
  return undefined;
}

/** Where the wall faces beside the point, and how far it lies from there in that direction. */
function nearestOn(wall: Wall, point: Vec3, pull: Vec3): { readonly normal: Vec3; readonly gap: number } {
  if (wall.type === "plane") return { normal: wall.normal, gap: wall.offset - vecDot(wall.normal, point) };
  const fromAxis = vecAcross(vecSub(point, wall.point), pull);
  const sign = wall.convex ? 1 : -1;
  return { normal: vecScale(vecNormalize(fromAxis), sign), gap: sign * (wall.radius - vecLength(fromAxis)) };
}
