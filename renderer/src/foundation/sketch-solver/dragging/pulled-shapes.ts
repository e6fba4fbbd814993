import { AXES, type Drawing } from "../least-change/drawing.ts";
import { placeTrait, type About, type Term, type Trait } from "../least-change/trait.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { Pull, PulledSides } from "./pulled-sides.ts";

/** Of all corners of a shape that is pulled at. */
const PULLED_PLACE = 2;
/** Times that much for its outermost ones while it is pulled within: an inner side makes a wall thicker or thinner. */
const OUTSIDE = 1.6;

/** What lengths of a shape cost that is pulled at: a share of what they do elsewhere, as all that follows. */
const STRETCHING = 0.03;
const AT_PULLED = 0.1;
/** Of a side whose ends slide along those beside it: rather than lose its length, it turns them. */
const PULLED_LENGTH = 0.4;
/** Sides that lie in one line: one of them may be pulled out of it. */
const FLUSH = 1 / 3;
/** What two sides have in common that both go along. */
const BOTH = 0.4;
/** Directions at the far end of a side that goes along: it slides rather than turns what it ends on. */
const FAR_TURN = 0.4;
const FAR_PLACE = 0.2;

/** What all else costs of which some goes along: with the pulled points, what is level with them, or what they push. */
const GOING_ALONG: Readonly<Record<Exclude<About, "twins">, readonly [along: keyof PulledSides, share: number]>> = {
  line: ["ends", 0.2],
  radius: ["ends", 0.2],
  extent: ["ends", 0.2],
  form: ["ends", 0.2],
  gap: ["ends", AT_PULLED],
  /** How evenly thick it is. */
  wall: ["ends", 0.4],
  symmetry: ["sliding", 0.2],
  flush: ["level", AT_PULLED],
  alignment: ["going", AT_PULLED],
  point: ["ends", 1],
};

// Where a shape is to stay: directions and all that isn't at the pulled side, and how even a wall is that is pulled at.
const STAYING_PLACE = 20;
const FIRM = 100;
const EVEN = 0.03;

export interface PulledShapes {
  /** What is left of a trait's weight. */
  readonly shareOf: (trait: Trait) => number;
  /** The other corners stay where they are. */
  readonly places: readonly Trait[];
}

/** Shapes stretch where they are pulled, rather than move, but for those whose width or height can't change. */
export function pulledShapes(
  { sketch, geometry, at, size, points, shapeOf }: Drawing,
  pull: Pull,
  { ends, level, going, sliding }: PulledSides,
): PulledShapes {
  /** Of points that go along, the places to which they may slide. */
  const aside = new Set(
    points.flatMap(({ point: { x, y } }) => (level.has(x) === level.has(y) ? [] : level.has(x) ? [y] : [x])),
  );
  const shapes = new Set([...pull.keys()].map(shapeOf));
  const extents = [...shapes].flatMap((shape) => {
    const own = points.filter((corner) => corner.shape === shape);
    return AXES.map((axis) => own.map(({ point }) => point[axis]).toSorted((a, b) => at(a) - at(b)));
  });
  const ofPulled = new Set(extents.flat());
  /** By coordinate, the lowest one of a shape that goes whole. */
  const carriers = new Map<Unknown, Unknown>();
  /** The outermost places of shapes that are pulled within. */
  const outside = new Set<Unknown>();
  // Those of curved sides may lie anywhere.
  const centres = new Set(
    sketch.entities.flatMap((entity) => {
      const centre = entity.kind === "arc" ? geometry.point(entity.center) : undefined;
      return centre ? [centre.x, centre.y] : [];
    }),
  );
  for (const extent of extents) {
    const corners = extent.filter((each) => !centres.has(each));
    const isFlat = at(corners.at(-1) ?? 0) - at(corners[0] ?? 0) < SAME_VALUE;
    const [low = 0, high = 0] = isFlat ? [extent[0], extent.at(-1)] : [corners[0], corners.at(-1)];
    if (going.has(low) && going.has(high)) for (const each of extent) carriers.set(each, low);
    const outermost = corners.filter((each) => [low, high].some((end) => Math.abs(at(each) - at(end)) < SAME_VALUE));
    const isWithin = extent.some((each) => ends.has(each)) && !outermost.some((each) => ends.has(each));
    if (isWithin) for (const each of outermost) outside.add(each);
  }

  const goes = (unknown: Unknown): boolean => level.has(unknown) || aside.has(unknown);
  const sidesGoing = (unknowns: readonly Unknown[]): number =>
    [unknowns.slice(0, 2), unknowns.slice(2)].filter((side) => side.some(goes)).length;
  const along = { ends, level, going: new Set([...going, ...aside]), sliding: new Set([...level, ...sliding]) };

  const shareOf = ({ about, kind, unknowns }: Trait): number => {
    const isAt = (places: ReadonlySet<Unknown>): boolean => unknowns.some((unknown) => places.has(unknown));
    if (kind === "turn") return isAt(sliding) ? 1 : isAt(ends) ? AT_PULLED : isAt(going) ? FAR_TURN : 1;
    // Round ends that are pulled by their centres keep their size.
    if (about === "radius" && unknowns.slice(0, 2).some((unknown) => ends.has(unknown))) return 1;
    if (about === "line" && unknowns.every((unknown) => sliding.has(unknown))) return PULLED_LENGTH;
    const isStretch = about === "extent" || ((about === "line" || about === "radius") && isAt(level));
    if (isStretch && unknowns.every((unknown) => ofPulled.has(unknown))) return kind === "length" ? STRETCHING : 0;
    const isPlace = about === "point" || (about === "alignment" && unknowns.length === 1);
    if (isPlace && unknowns.some((unknown) => carriers.has(unknown))) return 0;
    if (about === "twins") return [1, AT_PULLED, BOTH][sidesGoing(unknowns)] ?? 1;
    // Places at a distance go along rather than come nearer.
    if (about === "gap" && kind === "place") return isAt(ends) && isAt(outside) ? 0 : 1;
    const [where, share] = GOING_ALONG[about];
    return (about === "flush" ? FLUSH : 1) * (isAt(along[where]) ? share : 1);
  };
  const places = [...ofPulled].map((unknown) => {
    const carrier = carriers.get(unknown);
    const terms: Term[] = [[unknown, 1]];
    if (carrier !== undefined) terms.push([carrier, -1]);
    const share = outside.has(unknown) ? OUTSIDE : aside.has(unknown) ? FAR_PLACE : 1;
    return placeTrait("point", PULLED_PLACE * share, terms, size, at);
  });
  return { shareOf, places };
}

/** Shapes that would otherwise go whole stay: lengths give way, and what they have at the pulled side. */
export function stayingShapes({ geometry, at, size, points, shapeOf }: Drawing, pull: Pull): PulledShapes {
  const shapes = new Set([...pull.keys()].map(shapeOf));
  const drawn = points.filter(({ shape }) => shapes.has(shape));
  const own = new Set(drawn.flatMap(({ point }) => [point.x, point.y]));
  const ends = new Set(drawn.flatMap(({ id, point }) => (pull.has(id) ? [point.x, point.y] : [])));
  const arc = [...geometry.entities.values()].find((e) => e.kind === "arc" && pull.has(e.center) && pull.has(e.start));
  const bow = geometry.circle(arc?.id);
  const ofBow = new Set(bow ? [bow.center.x, bow.center.y, bow.radius] : []);
  const shareOf = ({ about, kind, unknowns }: Trait): number => {
    const isAt = (places: ReadonlySet<Unknown>): boolean => unknowns.some((unknown) => places.has(unknown));
    if (isAt(ofBow)) return EVEN;
    if (!isAt(own) && unknowns.some((unknown) => geometry.unknowns.isCoordinate(unknown))) return 1;
    if (kind !== "turn" && (about === "line" || about === "extent")) return kind === "length" ? STRETCHING : 0;
    if (kind === "turn" || about === "flush" || !isAt(ends)) return FIRM;
    if (about === "gap") return kind === "place" ? EVEN : 1;
    return AT_PULLED;
  };
  return { shareOf, places: [...own].map((place) => placeTrait("point", STAYING_PLACE, [[place, 1]], size, at)) };
}
