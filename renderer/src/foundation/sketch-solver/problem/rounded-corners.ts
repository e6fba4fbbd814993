import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { LineEntity, Sketch } from "#foundation/model/sketch/sketch.ts";

/** By their ids, points where no curve ends but two lines would meet, with these. */
export function roundedCorners({
  entities,
  constraints,
}: Pick<Sketch, "entities" | "constraints">): ReadonlyMap<string, readonly LineEntity[]> {
  const ends = new Set(entities.flatMap((entity) => (entity.kind === "point" ? [] : entityPointIds(entity))));
  const lines = new Map(entities.flatMap((entity) => (entity.kind === "line" ? [[entity.id, entity]] : [])));
  const sides = new Map<string, LineEntity[]>();
  for (const { kind, refs } of constraints) {
    const [id = "", curve = ""] = refs;
    const line = lines.get(curve);
    if (kind === "pointOnObject" && line && !ends.has(id)) addToList(sides, id, line);
  }
  return new Map([...sides].filter(([, own]) => own.length > 1));
}
