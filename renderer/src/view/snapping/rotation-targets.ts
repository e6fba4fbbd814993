import { toDegrees, wrapDegrees } from "#foundation/basics/math/angles.ts";
import {
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";

import { mergeTargets, type SnapRef, type SnapTarget } from "./snap-target.ts";

/** What a rotation declares about itself when its drag starts. Angles are in degrees. */
export interface RotationSnap {
  readonly axis: Vec3;
  readonly current: number;
  /** Of the faces that turn, as they stand at the current angle. */
  readonly movingNormals: readonly Vec3[];
  /** The faces to line up with. */
  readonly targets: readonly { readonly normal: Vec3; readonly ref: SnapRef; readonly anchor: Vec3 }[];
  /** The normal of a moving face when the handle stands at an angle: other turns may follow this one. */
  readonly normalAt: (moving: number, angle: number) => Vec3;
}

/** More faces would only repeat the same angles. */
const MAX_NORMALS = 64;
const SAME = 1e-6;
const MAX_PARALLEL_ERROR = 1.6e-8;
const MAX_PERPENDICULAR_COS = 1.8e-4;

/** A direction as a turn about the axis sees it. */
interface SplitNormal {
  /** Along the axis: it stays. */
  readonly axial: number;
  /** Across the axis: it turns. */
  readonly radial: Vec3;
}

function split(normal: Vec3, axis: Vec3): SplitNormal {
  const axial = vecDot(normal, axis);
  return { axial, radial: vecSub(normal, vecScale(axis, axial)) };
}

const turns = ({ radial }: SplitNormal): boolean => vecLength(radial) >= SAME;

function distinct<Item>(items: readonly Item[], normalOf: (item: Item) => Vec3): readonly Item[] {
  const byNormal = new Map<string, Item>();
  for (const item of items) {
    const key = normalOf(item)
      .map((part) => part.toFixed(4))
      .join();
    if (!byNormal.has(key)) byNormal.set(key, item);
    if (byNormal.size === MAX_NORMALS) break;
  }
  return [...byNormal.values()];
}

/** The turns in radians that make two faces parallel, and those that put them at a right angle. */
function aligningTurns(moving: SplitNormal, target: SplitNormal, axis: Vec3) {
  const [a, b] = [moving.radial, target.radial];
  const between = Math.atan2(vecDot(vecCross(a, b), axis), vecDot(a, b));
  const parallel = [
    ...(Math.abs(moving.axial - target.axial) < SAME ? [between] : []),
    ...(Math.abs(moving.axial + target.axial) < SAME ? [between + Math.PI] : []),
  ];
  const cos = -(moving.axial * target.axial) / (vecLength(a) * vecLength(b));
  const aside = Math.acos(cos);
  return { parallel, perpendicular: Math.abs(cos) <= 1 ? [between - aside, between + aside] : [] };
}

/** The angles at which a turning face comes to stand parallel or at a right angle to another face; sorted. */
export function rotationTargets({
  axis,
  current,
  movingNormals,
  targets,
  normalAt,
}: RotationSnap): readonly SnapTarget[] {
  const unit = vecNormalize(axis);
  const moving = distinct(
    movingNormals.map((normal, index) => ({ normal, index, parts: split(normal, unit) })),
    ({ normal }) => normal,
  ).filter(({ parts }) => turns(parts));
  const found: SnapTarget[] = [];
  for (const { normal, ref, anchor } of distinct(targets, (target) => target.normal)) {
    const target = split(normal, unit);
    if (!turns(target)) continue;
    for (const { index, parts } of moving) {
      const { parallel, perpendicular } = aligningTurns(parts, target, unit);
      const add = (turn: number, kind: "parallel" | "perpendicular"): void => {
        const degrees = wrapDegrees(toDegrees(turn));
        // With turns about other axes after it, this one may act the other way round.
        const value = [current + degrees, current - degrees].find((angle) => {
          const cos = Math.abs(vecDot(normalAt(index, angle), normal));
          return kind === "parallel" ? Math.abs(cos - 1) < MAX_PARALLEL_ERROR : cos < MAX_PERPENDICULAR_COS;
        });
        const label = kind === "parallel" ? "Parallel to face" : "Perpendicular to face";
        if (value !== undefined) found.push({ value, kind, label, ref, anchor });
      };
      for (const turn of parallel) add(turn, "parallel");
      for (const turn of perpendicular) add(turn, "perpendicular");
    }
  }
  return mergeTargets(found);
}
