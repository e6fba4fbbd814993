import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import type { ArcEntity, SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverCircle } from "../../../problem/unknowns.ts";
import type { Drawing, DrawnPoint } from "../../drawing.ts";
import { stretchTraits, turnTraits, type Trait } from "../../trait.ts";
import { LENGTHS, PLACES, TURNS } from "../../weights.ts";
import { MORE_THAN_HALF, openingOf } from "../arcs/arc-bend.ts";

/** The centre of a circle that lies free in a disc, or begins a ring of them. */
export interface Hole extends DrawnPoint {
  /** The smallest disc around another middle; of a ring its centre. */
  readonly rim: Pick<SolverCircle, "center"> & Partial<SolverCircle>;
}

/** Millimetres. */
const SAME_PLACE = 1e-4;

/** Circles that aren't a part of an outline. */
export function holesOf({ sketch, geometry, lines, points, placeOf, at }: Drawing): readonly Hole[] {
  const circles = sketch.entities.filter(isFirmCircle);
  const placeOfCentre = (id: string): string => {
    const centre = geometry.point(id);
    return centre ? placeOf(centre) : "";
  };
  const centres = new Set(circles.map(({ center }) => center));
  const radiusOf = (id: string): number => at(geometry.circle(id)?.radius ?? 0);
  const reachOf = (centre: string): number =>
    Math.max(0, ...circles.flatMap(({ id, center }) => (center === centre ? [radiusOf(id)] : [])));
  const outlines = new Set(lines.map(({ shape }) => shape));
  const discs = [...circles, ...trimmedDiscs()]
    .flatMap(({ id }) => geometry.circle(id) ?? [])
    .toSorted((one, other) => at(one.radius) - at(other.radius));
  const rings = (sketch.patterns ?? []).flatMap((pattern) => {
    const center = pattern.kind === "circular" ? geometry.point(pattern.center) : undefined;
    return center ? [{ center, first: pattern.sources.map((id) => geometry.circle(id)?.center) }] : [];
  });
  return points.flatMap((hole) => {
    if (!centres.has(hole.id) || outlines.has(hole.shape)) return [];
    const reach = reachOf(hole.id);
    // What sits on the rim of a larger disc, as the scallops of a knob, goes along with that, too.
    const holdOf = ({ radius }: SolverCircle): number => at(radius) + (at(radius) > reach ? reach : 0);
    const distanceTo = ({ center }: SolverCircle): number =>
      Math.hypot(at(hole.point.x) - at(center.x), at(hole.point.y) - at(center.y));
    const rim =
      discs.find((disc) => distanceTo(disc) > SAME_PLACE && distanceTo(disc) < holdOf(disc)) ??
      rings.find(({ first }) => first.includes(hole.point));
    return rim ? [{ ...hole, rim }] : [];
  });

  /** One arc of each disc of which lugs or notches have left more than half. */
  function trimmedDiscs(): readonly ArcEntity[] {
    const arcs = sketch.entities.flatMap((entity) =>
      entity.kind === "arc" && entity.construction !== true ? [entity] : [],
    );
    const rims = groupBy(arcs, ({ id, center }) => `${placeOfCentre(center)} ${radiusOf(id).toFixed(4)}`);
    return [...rims.values()].flatMap((parts) => {
      const whole = parts.reduce((sum, arc) => sum + openingOf(geometry, arc), 0);
      return whole > MORE_THAN_HALF ? parts.slice(0, 1) : [];
    });
  }
}

const isFirmCircle = (entity: SketchEntity): entity is Extract<SketchEntity, { kind: "circle" }> =>
  entity.kind === "circle" && entity.construction !== true;

/** In which direction the hole lies from the middle of its disc, and how far out, as a share of that. */
export function rimTraits({ at }: Drawing, { point, rim: { center, radius } }: Hole): readonly Trait[] {
  const spoke = { a: center, b: point };
  if (radius === undefined)
    return [...turnTraits(TURNS.ringOfHoles, spoke, at), ...stretchTraits("gap", LENGTHS.ringOfHoles, spoke, at)];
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
  return [
    { kind: "place", about: "gap", weight: PLACES.holeInDisc, unknowns, measure },
    ...turnTraits(TURNS.holeInDisc, spoke, at),
  ];
}
