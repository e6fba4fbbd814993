import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { PointGroups } from "#foundation/sketch-solver/problem/point-groups.ts";

export const AXES = [0, 1] as const;

/** What holds two points at the same place along an axis. */
export const levelKind = (axis: 0 | 1) => (axis === 0 ? "vertical" : "horizontal");

/** The points that constraints hold at the same place along an axis. */
export function heldLevels(sketch: Sketch, axis: 0 | 1): PointGroups {
  const { entities } = sketchIndex(sketch);
  const held = new PointGroups();
  for (const { kind, refs } of sketch.constraints) {
    if (kind !== levelKind(axis) && kind !== "coincident") continue;
    const line = entities.get(refs[0] ?? "");
    held.join(line?.kind === "line" ? [line.a, line.b] : refs);
  }
  return held;
}
