/*
 * Finds corners that have been cut off, as rounding does: points that pointOnObject constraints
 * put on two lines or arcs, though no curve is built on them. Candidates come from the
 * constraints, lose the points that curves use, and keep their two nearest sides. Distances are
 * those of the drawing, and the sketch itself is left as it is.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityEndpoints, entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, pointOf, type ArcEntity, type LineEntity, type Sketch } from "#foundation/model/sketch/sketch.ts";

type Side = LineEntity | ArcEntity;

/** By their ids, points where no curve ends but two sides would meet, with these. */
export function roundedCorners({
  entities,
  constraints,
}: Pick<Sketch, "entities" | "constraints">): ReadonlyMap<string, readonly Side[]> {
  const onCurves = constraints.filter(({ kind }) => kind === "pointOnObject");
  const corners = new Map<string, Side[]>();
  if (onCurves.length === 0) return corners;
  const curves = new Map(
    entities.flatMap((entity) => (entity.kind === "line" || entity.kind === "arc" ? [[entity.id, entity]] : [])),
  );
  for (const { refs } of onCurves) {
    const [id = "", curve = ""] = refs;
    const side = curves.get(curve);
    if (side) addToList(corners, id, side);
  }
  // A point that some curve is built on is a real end or centre, so it is dropped even if it also
  // lies on two sides. This has to follow the gathering above, which doesn't look at how a point
  // is used.
  for (const entity of entities)
    if (entity.kind !== "point") for (const end of entityPointIds(entity)) corners.delete(end);
  const places = entityMap({ entities });
  const distance = (one: string, other: string): number =>
    dist2(pointOf(places, one) ?? [0, 0], pointOf(places, other) ?? [0, 0]);
  const meeting = [...corners].map(([corner, sides]) => {
    const distanceTo = (side: Side): number =>
      Math.min(...(entityEndpoints(side) ?? []).map((end) => distance(corner, end)));
    // What was cut off a side still lies in line with its corner, but farther away.
    return [corner, sides.toSorted((one, other) => distanceTo(one) - distanceTo(other)).slice(0, 2)] as const;
  });
  return new Map(meeting.filter(([, sides]) => sides.length > 1));
}
