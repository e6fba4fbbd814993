import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { LineEntity, Sketch } from "#foundation/model/sketch/sketch.ts";

/** By their ids, points where no curve ends but two lines would meet, with these. */
export function roundedCorners({
  entities,
  constraints,
}: Pick<Sketch, "entities" | "constraints">): ReadonlyMap<string, readonly LineEntity[]> {
  const onCurves = constraints.filter(({ kind }) => kind === "pointOnObject");
  const corners = new Map<string, LineEntity[]>();
  if (onCurves.length === 0) return corners;
  const lines = new Map(entities.flatMap((entity) => (entity.kind === "line" ? [[entity.id, entity]] : [])));
  for (const { refs } of onCurves) {
    const [id = "", curve = ""] = refs;
    const line = lines.get(curve);
    if (line) addToList(corners, id, line);
  }
  for (const entity of entities)
    if (entity.kind !== "point") for (const end of entityPointIds(entity)) corners.delete(end);
  return new Map([...corners].filter(([, sides]) => sides.length > 1));
}
