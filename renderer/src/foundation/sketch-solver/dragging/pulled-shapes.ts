import type { Drawing, Term } from "../drawing/drawing.ts";
import { sumMeasured } from "../drawing/measures.ts";
import { AXES } from "../drawing/places.ts";
import { keep } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import type { Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import type { Pull, PulledSides } from "./pulled-sides.ts";

/** Of all corners of a shape that is pulled at. */
const PULLED_PLACE = 2;
/** Times that much for its outermost ones while it is pulled within: an inner side makes a wall thicker or thinner... */
const OUTSIDE = 1.6;
/** ...and for the far end of a side that goes along: it slides rather than turns what it ends on. */
const FAR_PLACE = 0.2;

/** What lengths of a shape cost that is pulled at: a share of what they do elsewhere, as all that follows. */
const STRETCHING = 0.03;
/** Of a side whose ends slide along those beside it: rather than lose its length, it turns them. */
const PULLED_LENGTH = 0.4;
/** What else is at the pulled side: directions and what it shares with others, and all the rest. */
const AT_PULLED = 0.1;
const NEAR_PULLED = 0.2;
/** What is like the pulled side, or like what that moves: these may well change alone. */
const LIKE_PULLED = 0.05;

/** Where a shape is to stay: its corners, and directions and all that isn't at the pulled side. */
const STAYING_PLACE = 10;
const FIRM = 100;

export interface PulledShapes {
  /** What is left of a trait's weight. */
  readonly shareOf: (trait: Trait) => number;
  /** The other corners stay where they are. */
  readonly places: readonly Trait[];
}

/**
 * Shapes stretch where they are pulled, rather than move, but for those whose width or height can't change; even these
 * stay if they are asked to, and then only lengths give way, and what they have at the pulled side.
 */
export function pulledShapes(
  { at, size, points, shapeOf }: Drawing,
  pull: Pull,
  { ends, level, going, sliding }: PulledSides,
  stays: boolean,
): PulledShapes {
  /** Of points that go along, the places to which they may slide. */
  const aside = new Set(
    points.flatMap(({ point: { x, y } }) => (level.has(x) === level.has(y) ? [] : level.has(x) ? [y] : [x])),
  );
  const isSide = pull.size > 1;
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
  for (const extent of extents) {
    const [low = 0, high = 0] = [extent[0], extent.at(-1)];
    if (going.has(low) && going.has(high)) for (const each of extent) carriers.set(each, low);
    const outermost = extent.filter((each) => [low, high].some((end) => Math.abs(at(each) - at(end)) < SAME_VALUE));
    const isWithin = extent.some((each) => ends.has(each)) && !outermost.some((each) => ends.has(each));
    if (isWithin) for (const each of outermost) outside.add(each);
  }

  const shareOf = ({ about, kind, unknowns }: Trait): number => {
    const isAt = (...places: readonly ReadonlySet<Unknown>[]): boolean =>
      unknowns.some((unknown) => places.some((each) => each.has(unknown)));
    const isLength = kind === "length" || kind === "limit";
    if (stays && !isLength && isAt(ofPulled) && !isAt(ends)) return FIRM;
    if (kind === "turn") return isAt(ends) && !isAt(sliding) ? AT_PULLED : 1;
    if (kind === "length" && unknowns.every((unknown) => sliding.has(unknown))) return PULLED_LENGTH;
    // Round ends that are pulled by their centres keep their size.
    if (about === "radius" && unknowns.slice(0, 2).some((unknown) => ends.has(unknown))) return 1;
    const isStretch = about === "extent" || ((about === "side" || about === "radius") && isAt(level));
    if (isStretch && unknowns.every((unknown) => ofPulled.has(unknown))) return kind === "length" ? STRETCHING : 0;
    // Places at a distance go along rather than come nearer.
    if (about === "form" && kind === "other") return isAt(ends) && isAt(outside) ? 0 : 1;
    if (about === "point" || about === "parallel") return 1;
    // A tooth of a rake gets longer alone.
    if (about === "line") return isAt(going, aside) ? 0 : 1;
    if (about === "alignment") return isAt(going, aside) ? AT_PULLED : 1;
    if (about === "alike") {
      // Both ends of a side slide alike, and what it takes along may leave its twin.
      const isEven = isSide && unknowns.filter((each) => sliding.has(each) && aside.has(each)).length > 1;
      return !isEven && (isAt(going, aside) || (isSide && isAt(level))) ? LIKE_PULLED : 1;
    }
    return isAt(ends) ? NEAR_PULLED : 1;
  };
  const places = [...ofPulled].map((unknown) => {
    const carrier = stays ? undefined : carriers.get(unknown);
    const terms: Term[] = [[unknown, 1]];
    if (carrier !== undefined) terms.push([carrier, -1]);
    const share = stays ? STAYING_PLACE : outside.has(unknown) ? OUTSIDE : aside.has(unknown) ? FAR_PLACE : 1;
    return keep("point", PULLED_PLACE * share, sumMeasured(terms, at), size);
  });
  return { shareOf, places };
}
