import { anyPerpendicular, vecCross, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { threadAllowance, threadDiameters } from "#foundation/model/maker/thread-profile.ts";
import { resolveThreadSize } from "#foundation/model/maker/thread-sizes.ts";

import type { ThreadFields } from "./draft.ts";
import { threadCylinderInfo, type ThreadCylinder } from "./thread-cylinder.ts";

const SEGMENTS_PER_TURN = 36;
const MOST_SEGMENTS = 2000;
/** Off the material, so that the face doesn't hide the line. */
const LIFT = 0.02;

/** The points of the thread's helix: along its crest, or just off the face that it lies on. */
export function threadHelix(thread: ThreadFields, evaluation: EvaluationResult, isOnSurface = false): readonly Vec3[] {
  const cylinder = threadCylinderInfo(evaluation, thread.face);
  const size = resolveThreadSize(thread);
  if (!cylinder || !size) return [];
  const { internal } = cylinder;
  const { crest } = threadDiameters(
    size,
    internal,
    threadAllowance(thread.fit, size.pitch, internal, thread.allowance),
  );
  const radius = isOnSurface ? cylinder.radius + (internal ? -LIFT : LIFT) : crest / 2;
  const length = Math.min(cylinder.length, thread.length.kind === "full" ? Infinity : thread.length.length);
  const from = thread.flip ? 0 : cylinder.length - length;
  return helixPolyline(cylinder, radius, size.pitch, from, from + length, thread.leftHanded);
}

function helixPolyline(
  { a, dir }: ThreadCylinder,
  radius: number,
  pitch: number,
  from: number,
  to: number,
  leftHanded = false,
): readonly Vec3[] {
  const e1 = anyPerpendicular(dir);
  const e2 = vecCross(dir, e1);
  const turns = Math.max(0, (to - from) / pitch);
  const count = Math.max(8, Math.min(MOST_SEGMENTS, Math.ceil(SEGMENTS_PER_TURN * turns)));
  const points: Vec3[] = [];
  for (let index = 0; index <= count; index += 1) {
    const z = from + ((to - from) * index) / count;
    const angle = ((leftHanded ? -2 : 2) * Math.PI * turns * index) / count;
    const [x, y] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    points.push([
      a[0] + dir[0] * z + e1[0] * x + e2[0] * y,
      a[1] + dir[1] * z + e1[1] * x + e2[1] * y,
      a[2] + dir[2] * z + e1[2] * x + e2[2] * y,
    ]);
  }
  return points;
}
