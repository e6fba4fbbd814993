import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverCircle } from "../../problem/unknowns.ts";
import type { Drawing, DrawnPoint } from "../drawing.ts";
import type { Trait } from "../trait.ts";

/** The centre of a circle that lies free in a disc. */
export interface Hole extends DrawnPoint {
  /** The smallest such disc, but not one that it is in the middle of. */
  readonly rim: SolverCircle;
}

const IN_DISC = 2;
/** Millimetres. */
const SAME_PLACE = 1e-4;

/** Circles that nothing sits on or touches, nor has in its middle, and that aren't a part of an outline. */
export function holesOf({ sketch, geometry, lines, points, placeOf, at }: Drawing): readonly Hole[] {
  const touched = new Set(
    sketch.constraints.flatMap(({ kind, refs }) => (kind === "pointOnObject" || kind === "tangent" ? refs : [])),
  );
  const circles = sketch.entities.filter(isFirmCircle);
  const placeOfCentre = (id: string): string => {
    const centre = geometry.point(id);
    return centre ? placeOf(centre) : "";
  };
  const bosses = new Set(circles.flatMap(({ id, center }) => (touched.has(id) ? placeOfCentre(center) : [])));
  const centres = new Set(circles.flatMap(({ center }) => (bosses.has(placeOfCentre(center)) ? [] : [center])));
  const outlines = new Set(lines.map(({ shape }) => shape));
  const discs = circles
    .toSorted((one, other) => one.radius - other.radius)
    .flatMap(({ id }) => geometry.circle(id) ?? []);
  return points.flatMap((hole) => {
    if (!centres.has(hole.id) || outlines.has(hole.shape)) return [];
    const rim = discs.find(({ center, radius }) => {
      const apart = Math.hypot(at(hole.point.x) - at(center.x), at(hole.point.y) - at(center.y));
      return apart > SAME_PLACE && apart < at(radius);
    });
    return rim ? [{ ...hole, rim }] : [];
  });
}

const isFirmCircle = (entity: SketchEntity): entity is Extract<SketchEntity, { kind: "circle" }> =>
  entity.kind === "circle" && entity.construction !== true;

/** How far out the hole lies, as a share of its disc. */
export function rimTrait({ at }: Drawing, { point, rim: { center, radius } }: Hole): Trait {
  const drawn = at(radius);
  const share = Math.hypot(at(point.x) - at(center.x), at(point.y) - at(center.y)) / drawn;
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const [x, y] = [valueOf(point.x) - valueOf(center.x), valueOf(point.y) - valueOf(center.y)];
    const apart = Math.hypot(x, y) || SAME_PLACE;
    slopes[0] = -share / drawn;
    slopes[1] = -x / apart / drawn;
    slopes[2] = -y / apart / drawn;
    slopes[3] = x / apart / drawn;
    slopes[4] = y / apart / drawn;
    return (apart - share * valueOf(radius)) / drawn;
  };
  const unknowns = [radius, center.x, center.y, point.x, point.y];
  return { kind: "place", about: "gap", weight: IN_DISC, unknowns, measure };
}
