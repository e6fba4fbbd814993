import type { EntityMap, Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { PointGroups } from "#foundation/sketch-solver/problem/point-groups.ts";

export const AXES = [0, 1] as const;

/** What holds two points at the same place along an axis. */
export const levelKind = (axis: 0 | 1) => (axis === 0 ? "vertical" : "horizontal");

/** The ends of a line, or the point itself. */
export function cornersOf(entities: EntityMap, id: string): readonly string[] {
  const line = entities.get(id);
  return line?.kind === "line" ? [line.a, line.b] : [id];
}

/** The points that constraints hold at the same place along an axis. */
export function heldLevels(sketch: Sketch, axis: 0 | 1): PointGroups {
  const { entities } = sketchIndex(sketch);
  const held = new PointGroups();
  for (const { kind, refs } of sketch.constraints) {
    if (kind === levelKind(axis) || kind === "coincident") held.join(refs.flatMap((id) => cornersOf(entities, id)));
  }
  return held;
}

/** The constraints that hold the corners of what a dimension measures on one level with others. */
export function levelsAt(sketch: Sketch, measured: readonly string[]): readonly string[] {
  const { entities } = sketchIndex(sketch);
  const corners = new Set(measured.flatMap((id) => cornersOf(entities, id)));
  return sketch.constraints.flatMap(({ id, kind, refs }) => {
    const isLevel = AXES.some((axis) => kind === levelKind(axis)) && refs.length === 2;
    return isLevel && refs.some((ref) => corners.has(ref)) ? [id] : [];
  });
}
