import { clamp } from "#foundation/basics/math/clamp.ts";
import { anyPerpendicular, vecAdd, vecAt, vecCross, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { threadAllowance, threadDiameters } from "#foundation/model/maker/thread-profile.ts";
import { resolveThreadSize } from "#foundation/model/maker/thread-sizes.ts";

import type { ThreadFields } from "./draft.ts";
import { threadCylinderInfo } from "./thread-cylinder.ts";

const SEGMENTS_PER_TURN = 36;
const MOST_SEGMENTS = 2000;
/** Off the material, so that the face doesn't hide the line. */
const LIFT = 0.02;

/** Point i of `count` + 1 is foot + i rise + u cos(i turn) + v sin(i turn). */
export interface Helix {
  readonly foot: Vec3;
  readonly u: Vec3;
  readonly v: Vec3;
  readonly rise: Vec3;
  readonly turn: number;
  readonly count: number;
}

/** Along its crest, or just off the face that it lies on. */
export function threadHelix(
  thread: ThreadFields,
  evaluation: Pick<EvaluationResult, "bodies">,
  isOnSurface = false,
): Helix | null {
  const cylinder = threadCylinderInfo(evaluation, thread.face);
  const size = resolveThreadSize(thread);
  if (!cylinder || !size) return null;
  const { a, dir, internal } = cylinder;
  const { crest } = threadDiameters(
    size,
    internal,
    threadAllowance(thread.fit, size.pitch, internal, thread.allowance),
  );
  const radius = isOnSurface ? cylinder.radius + (internal ? -LIFT : LIFT) : crest / 2;
  const length = Math.min(cylinder.length, thread.length.kind === "full" ? Infinity : thread.length.length);
  const from = thread.flip ? 0 : cylinder.length - length;
  const turns = length / size.pitch;
  const count = clamp(Math.ceil(SEGMENTS_PER_TURN * turns), 8, MOST_SEGMENTS);
  const u = vecScale(anyPerpendicular(dir), radius);
  return {
    foot: vecAdd(a, vecScale(dir, from)),
    u,
    v: vecCross(dir, u),
    rise: vecScale(dir, length / count),
    turn: ((thread.leftHanded ? -2 : 2) * Math.PI * turns) / count,
    count,
  };
}

/** Six numbers for each segment. It makes no object, since a plate of threads has a hundred thousand points. */
export function writeHelixLines({ foot, u, v, rise, turn, count }: Helix, lines: Float32Array): void {
  const [cosTurn, sinTurn] = [Math.cos(turn), Math.sin(turn)];
  for (const axis of [0, 1, 2] as const) {
    const [start, up] = [foot[axis], rise[axis]];
    let along = u[axis];
    let across = v[axis];
    for (let index = 0; index < count; index += 1) {
      lines[6 * index + axis] = start + up * index + along;
      const turned = along * cosTurn + across * sinTurn;
      across = across * cosTurn - along * sinTurn;
      along = turned;
      lines[6 * index + 3 + axis] = start + up * (index + 1) + along;
    }
  }
}

/** Along its crest. */
export function threadGuideLines(
  thread: ThreadFields,
  evaluation: EvaluationResult,
): readonly (readonly [Vec3, Vec3])[] {
  const helix = threadHelix(thread, evaluation);
  if (!helix) return [];
  const lines = new Float32Array(6 * helix.count);
  writeHelixLines(helix, lines);
  return Array.from({ length: helix.count }, (_, index) => [vecAt(lines, 2 * index), vecAt(lines, 2 * index + 1)]);
}
