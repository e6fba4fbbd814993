import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../drawing.ts";

import type { ArcJoints } from "./arc-joints.ts";

/** By their ids, the two lines that run smoothly from one round end of a slot to the other. */
export function slotSides({ sketch, shapeOf }: Drawing, { isSmooth }: ArcJoints): ReadonlySet<string> {
  const sides = sketch.entities.flatMap((entity) =>
    entity.kind === "line" && !entity.construction && isSmooth(entity.a) && isSmooth(entity.b) ? [entity] : [],
  );
  const ends = groupBy(
    sketch.entities.filter((entity) => entity.kind === "arc"),
    ({ center }) => shapeOf(center),
  );
  const slots = [...groupBy(sides, ({ a }) => shapeOf(a))].filter(
    ([shape, own]) => own.length === 2 && ends.get(shape)?.length === 2,
  );
  return new Set(slots.flatMap(([, own]) => own.map(({ id }) => id)));
}
