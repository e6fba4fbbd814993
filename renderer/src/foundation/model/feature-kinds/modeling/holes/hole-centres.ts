/*
 * Turns a sketch into hole placements that name its entities by id and hold no coordinates.
 * Construction entities get no hole.
 */
import { entityPointIds } from "../../../sketch/entities.ts";
import { entityMap, pointOf, type SketchFeature } from "../../../sketch/sketch.ts";
import type { HolePlacement } from "../hole.ts";

/** The circles of a sketch, of rings only the first one, then the points that stand alone. */
export function sketchHoleCentres(sketch: SketchFeature): readonly HolePlacement[] {
  const drawn = sketch.entities.filter(({ construction }) => !construction);
  // Construction entities count here too, so a point that one of them uses isn't alone.
  const onCurves = new Set(sketch.entities.flatMap(entityPointIds));
  const points = entityMap(sketch);
  const circles = new Map<string, string>();
  for (const entity of drawn) {
    // Centres that agree to six decimals share a key: 2 and 2.0000001 both give "2.000000", and
    // the earlier circle wins.
    const place =
      entity.kind === "circle" &&
      pointOf(points, entity.center)
        ?.map((value) => value.toFixed(6))
        .join(" ");
    if (place && !circles.has(place)) circles.set(place, entity.id);
  }
  const alone = drawn.flatMap(({ kind, id }) => (kind === "point" && !onCurves.has(id) ? [id] : []));
  return [...circles.values(), ...alone].map((entityId) => ({
    kind: "sketchPoint",
    featureId: sketch.id,
    entityId,
  }));
}
