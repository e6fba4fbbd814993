import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { faceSamples } from "#foundation/model/evaluation/face-cylinder.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { PointAndNormal } from "#foundation/model/references/resolve-plane.ts";

/** What a picture is rolled around. */
export interface RoundFace {
  /** A point of the axis. */
  readonly point: Vec3;
  readonly dir: Vec3;
  /** The mean one, for a cone. */
  readonly radius: number;
  /** The outside of a rod, not the inside of a bore. */
  readonly convex: boolean;
}

/** The cosine from which a face is too flat to tell its axis. */
const FLAT = 0.98;

/** Fitted to the normals of a cylinder or a cone, which end on a circle around the axis. Null for flat faces. */
export function roundFaceOf(body: ResultBody, face: ResultFace): RoundFace | null {
  const samples = faceSamples(body, face);
  const [first] = samples;
  if (!first) return null;
  const second = most(samples, ({ normal }) => -vecDot(normal, first.normal));
  if (vecDot(second.normal, first.normal) > FLAT) return null;
  const acrossAll = ({ normal }: PointAndNormal): Vec3 =>
    vecCross(vecSub(second.normal, first.normal), vecSub(normal, first.normal));
  const third = most(samples, (sample) => vecLength(acrossAll(sample)));
  const direction = vecNormalize(acrossAll(third));
  const dir = most(direction, Math.abs) > 0 ? direction : vecNegate(direction);

  // Seen along the axis, all normals run through it. Opposite ones don't tell where.
  const across = ({ normal }: PointAndNormal): Vec3 => vecNormalize(vecAcross(normal, dir));
  const turn = (a: PointAndNormal, b: PointAndNormal): number => vecDot(vecCross(across(a), across(b)), dir);
  const pairs = [
    [first, second],
    [first, third],
    [second, third],
  ] as const;
  const [a, b] = most(pairs, ([one, other]) => Math.abs(turn(one, other)));
  const along = vecDot(vecCross(vecSub(b.point, a.point), across(b)), dir) / turn(a, b);
  const point = vecAdd(a.point, vecScale(across(a), along));
  const distances = samples.map((sample) => vecLength(vecAcross(vecSub(sample.point, point), dir)));
  const radius = distances.reduce((sum, distance) => sum + distance, 0) / distances.length;
  return Number.isFinite(radius) && radius > 0 ? { point, dir, radius, convex: along < 0 } : null;
}

/** The first of those with the highest value. */
const most = <Item>(items: readonly Item[], valueOf: (item: Item) => number): Item =>
  items.reduce((best, item) => (valueOf(item) > valueOf(best) ? item : best));
