import { add2, cross2, dist2, dot2, length2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import { EXACT, alongTerms } from "../../drawing/outline.ts";
import { joinTerms, type Term } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, SHARES } from "../../least-change/weights.ts";
import { distanceTraits, placeTrait, stretchTraits } from "../trait-kinds.ts";

import type { EndOnDisc, EndsOnDiscs } from "./ends-on-discs.ts";

/** A line that passes the centre by a greater share of the radius almost touches the disc. */
const ALMOST_TOUCHING = 0.8;

/** The length of a line, which may end on discs as the sides of a handle do. */
export function handleLengthTraits(
  line: DrawnLine,
  weight: number,
  { geometry, at }: Drawing,
  { discAt }: EndsOnDiscs,
): readonly Trait[] {
  const { a, b } = line;
  const [from, to] = [discAt(a)?.center ?? a, discAt(b)?.center ?? b];
  // What crosses a disc, as a flat does, goes along with that.
  if (from === to) return [];
  const way = sub2(geometry.position(b), geometry.position(a));
  const ahead = normalize2(way);
  // A handle starts at the rim, so from the centre it is longer than drawn.
  const isHandle = dot2(ahead, sub2(geometry.position(to), geometry.position(from))) > length2(way) + EXACT;
  if (!isHandle) return stretchTraits("line", weight, line, at);
  // Long ones stay where they end, and short ones go along with the rim.
  return [
    ...stretchTraits("line", weight * SHARES.handle, line, at),
    ...distanceTraits("line", weight, from, to, ahead, at),
  ];
}

/** How far from the middle of a disc the lines pass that end on it: the width of handles, and where flats are. */
export function handleWidthTraits(drawing: Drawing, { ends, discAt }: EndsOnDiscs): readonly Trait[] {
  const { geometry, at } = drawing;
  const passes = ends.map((end): Pass => {
    const { line, point, disc } = end;
    const [x, y] = normalize2(sub2(geometry.position(line.b), geometry.position(line.a)));
    const aside = cross2([x, y], sub2(geometry.position(point), geometry.position(disc.center)));
    return { ...end, out: aside < 0 ? [y, -x] : [-y, x], distance: Math.abs(aside) };
  });
  return passes.flatMap((pass) => {
    const { line, disc, distance } = pass;
    const radius = at(disc.radius);
    const isFlat = discAt(line.a) === discAt(line.b);
    const almostTouches = distance > ALMOST_TOUCHING * radius;
    // Flats and belts would get lost on a smaller disc. Handles stay as wide as they are.
    const growsWithDisc = isFlat || almostTouches;
    const change = joinTerms([...distanceTerms(pass), [disc.radius, growsWithDisc ? -distance / radius : 0]]);
    return [placeTrait("form", PLACES.endOnDisc, change, radius, at), bothSidesAlike(pass, passes, drawing)].flat();
  });
}

/** A handle gets wider on both sides. Its other one is the nearest parallel line beyond the centre. */
function bothSidesAlike(pass: Pass, passes: readonly Pass[], { geometry, at }: Drawing): readonly Trait[] {
  const { point, disc, out } = pass;
  const apart = (other: Pass): number => dist2(geometry.position(point), geometry.position(other.point));
  const [otherSide] = passes
    .filter((other) => other.disc === disc && length2(add2(out, other.out)) < EXACT)
    .toSorted((one, other) => apart(one) - apart(other));
  if (!otherSide) return [];
  const difference = joinTerms([...distanceTerms(pass), ...distanceTerms(otherSide, -1)]);
  return [placeTrait("alike", PLACES.handleSides, difference, at(disc.radius), at)];
}

/** How a line that ends on a disc passes the centre. */
interface Pass extends EndOnDisc {
  /** From the centre straight to the line. */
  readonly out: Vec2;
  readonly distance: number;
}

/** The distance at which the line passes the centre, or so many times that. */
const distanceTerms = ({ point, disc, out }: Pass, times = 1): readonly Term[] => [
  ...alongTerms(point, out, times),
  ...alongTerms(disc.center, out, -times),
];
