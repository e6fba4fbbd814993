import type { ConstraintKind, Sketch } from "#foundation/model/sketch/sketch.ts";

import { AXES, type AxisName } from "./places.ts";

const LEVEL: ReadonlySet<ConstraintKind> = new Set(["horizontal", "vertical", "coincident"]);

/**
 * The axes along which anything moves for what is new. Where all sides are asked to be level or upright, another width leaves
 * all heights as they are. This only saves time: large outlines take half as long.
 */
export function movingAxes(
  { entities, constraints, dimensions }: Sketch,
  isUnmet: (id: string) => boolean,
): readonly AxisName[] {
  const kinds = new Map(constraints.map(({ kind, refs }) => [refs.join(" "), kind]));
  const sizes = dimensions.map(({ id, refs }) => ({ isAsked: isUnmet(id), kind: kinds.get(refs.join(" ")) }));
  const isUpright =
    entities.every(({ id, kind }) => kind === "point" || kinds.has(id)) &&
    constraints.every(({ id, kind }) => LEVEL.has(kind) && !isUnmet(id)) &&
    sizes.every(({ kind }) => kind !== undefined);
  const asked = new Set(sizes.flatMap(({ isAsked, kind }) => (isAsked ? [kind] : [])));
  if (!isUpright || asked.size !== 1) return AXES;
  return asked.has("horizontal") ? ["x"] : ["y"];
}
