import type { Unknown } from "../problem/unknowns.ts";

import type { Drawing } from "./drawing.ts";
import { placeTrait, type Trait } from "./trait.ts";

/** Of all corners of a shape that is pulled at. */
const PULLED_PLACE = 2;

// Shares of what other changes cost.
/** Lengths of a shape that is pulled at. */
const STRETCHING = 0.03;
/** Directions, levels, thicknesses and openings that end at a pulled corner. */
const AT_PULLED = 0.1;
/** What else it has in common with others, such as being their mirror image. */
const FORM_AT_PULLED = 0.2;

/** What goes where pulled points do. */
export interface Going {
  readonly level: ReadonlySet<Unknown>;
  /** Also by lengths that are given. */
  readonly tied: ReadonlySet<Unknown>;
}

interface PulledShapes {
  /** What is left of a trait's weight. */
  readonly shareOf: (trait: Trait) => number;
  /** The other corners stay where they are. */
  readonly places: readonly Trait[];
}

/** Shapes stretch where they are pulled, rather than move. */
export function pulledShapes(drawing: Drawing, pulled: ReadonlySet<string>, { level, tied }: Going): PulledShapes {
  const { at, size } = drawing;
  const shapes = new Set([...pulled].map(drawing.shapeOf));
  const ofPulled = new Set(drawing.points.flatMap(({ point, shape }) => (shapes.has(shape) ? [point.x, point.y] : [])));
  const atPulled = new Set(drawing.points.flatMap(({ id, point }) => (pulled.has(id) ? [point.x, point.y] : [])));
  /** Of a level or upright line, from where to where it runs. */
  const spanOf = ([ax = 0, ay = 0, bx = 0, by = 0]: readonly Unknown[]): string => {
    const along = Math.abs(at(ax) - at(bx)) > Math.abs(at(ay) - at(by)) ? [ax, bx] : [ay, by];
    return along
      .map((unknown) => at(unknown).toFixed(4))
      .toSorted()
      .join(" ");
  };
  const pulledSpans = new Set(
    drawing.lines.flatMap(({ a, b }) =>
      [a.x, b.x].some((x) => atPulled.has(x)) ? [spanOf([a.x, a.y, b.x, b.y])] : [],
    ),
  );
  const shareOf = ({ about, kind, unknowns }: Trait): number => {
    const isOwn = unknowns.every((unknown) => ofPulled.has(unknown));
    const isAtPulled = unknowns.some((unknown) => atPulled.has(unknown));
    if (
      isOwn &&
      kind === "least length" &&
      (about === "extent" || (about === "line" && pulledSpans.has(spanOf(unknowns))))
    )
      return 0;
    if (isOwn && kind === "length" && (about === "extent" || (about === "line" && isAtPulled))) return STRETCHING;
    const isLoose = about === "alignment" && unknowns.some((unknown) => tied.has(unknown));
    const isForm = kind === "turn" || about === "flush";
    if (isLoose || (isForm && unknowns.some((unknown) => level.has(unknown)))) return AT_PULLED;
    if (about === "point" || !isAtPulled) return 1;
    return kind === "turn" || about === "gap" ? AT_PULLED : FORM_AT_PULLED;
  };
  const places = [...ofPulled].map((unknown) => placeTrait("point", PULLED_PLACE, [[unknown, 1]], size, at));
  return { shareOf, places };
}
