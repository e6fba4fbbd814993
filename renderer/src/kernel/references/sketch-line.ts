import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { planePoint } from "#foundation/model/references/plane-frame.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { PlacedSketch } from "./require-sketch.ts";

/** The ends of a straight line in space; `notALine` is what the user reads when the curve is another one. */
export function sketchLineEnds(
  sketch: PlacedSketch,
  entityId: string,
  notALine: string,
): readonly [start: Vec3, end: Vec3] {
  const entities = entityMap(sketch);
  const line = entities.get(entityId);
  if (line && line.kind !== "line") throw new FeatureError(notALine);
  const start = line && pointOf(entities, line.a);
  const end = line && pointOf(entities, line.b);
  if (!start || !end) throw new FeatureError(`Missing reference: line "${entityId}" of "${sketch.name}"`);
  return [planePoint(sketch.frame, ...start), planePoint(sketch.frame, ...end)];
}
