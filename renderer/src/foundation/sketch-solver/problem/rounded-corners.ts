import { dist2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, pointOf, type LineEntity, type Sketch } from "#foundation/model/sketch/sketch.ts";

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
  const places = entityMap({ entities });
  const distance = (one: string, other: string): number =>
    dist2(pointOf(places, one) ?? [0, 0], pointOf(places, other) ?? [0, 0]);
  const meeting = [...corners].map(([corner, sides]) => {
    const distanceTo = ({ a, b }: LineEntity): number => Math.min(distance(corner, a), distance(corner, b));
    // What was cut off a side still lies in line with its corner, but farther away.
    return [corner, sides.toSorted((one, other) => distanceTo(one) - distanceTo(other)).slice(0, 2)] as const;
  });
  return new Map(meeting.filter(([, sides]) => sides.length > 1));
}
