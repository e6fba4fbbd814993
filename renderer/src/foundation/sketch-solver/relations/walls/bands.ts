import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { narrowest, SAME_PLACE, type Outline } from "../../drawing/outline.ts";
import type { Segment } from "../../drawing/segments.ts";
import type { Shape } from "../../drawing/shape.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, TURNS } from "../../least-change/weights.ts";
import { PointGroups } from "../../problem/point-groups.ts";
import type { SolverPoint } from "../../problem/unknowns.ts";
import { lineDistance, together } from "../measures.ts";
import { changeTrait, tiltTrait } from "../trait-kinds.ts";

import { parallelTrait, wallBetween, type Wall } from "./wall.ts";

/** Thicker than this share of its outline's width or height, a part is solid rather than bent sheet. */
const SHEET = 0.2;
/** Thicker than this share of a window's width or height, what lies around it is a plate. */
const AROUND_WINDOW = 0.45;
/** Fewer are equally thick by chance, unless they go all round a window. */
const FEWEST_WALLS = 3;
/** Up to so many times the thickness apart, ends lie across from each other. Beyond that the walls alone say where they meet. */
const OPPOSITE = 1.3;

/** Walls that go on round corners at one thickness: those around a window, or of bent sheet. */
export interface Band {
  /** On both sides of it: of bent sheet the same one twice. */
  readonly shapes: readonly [Shape, Shape];
  readonly walls: readonly Wall[];
  /** The window, where they go all round it. */
  readonly inner: Shape | undefined;
}

export function bandsOf(drawing: Drawing, { outlines, frameOf, segments, solidArcs }: Layout): readonly Band[] {
  const sidesOf = groupBy(segments, ({ shape }) => shape);
  const cornerAt = cornersOf(drawing, solidArcs);
  return outlines.flatMap((outline) => {
    const frame = frameOf(outline);
    return (frame ? bandsAround(outline, frame) : []).concat(bandsOfSheet(outline));
  });

  function bandsOfSheet(outline: Outline): readonly Band[] {
    const { shape } = outline;
    const sides = sidesOf.get(shape) ?? [];
    const walls = sides.flatMap((side, i) => wallsBeside(side, sides.slice(0, i), SHEET * narrowest(outline)));
    return runsOf(walls, cornerAt)
      .filter((run) => run.length >= FEWEST_WALLS)
      .map((run) => ({ shapes: [shape, shape], walls: run, inner: undefined }));
  }

  function bandsAround(window: Outline, frame: Outline): readonly Band[] {
    const [sides, others] = [sidesOf.get(window.shape) ?? [], sidesOf.get(frame.shape) ?? []];
    const walls = sides.flatMap((side) => wallsBeside(side, others, AROUND_WINDOW * narrowest(window)));
    const allRound = Math.min(sides.length, others.length);
    return runsOf(walls, cornerAt)
      .filter((run) => run.length >= Math.min(FEWEST_WALLS, allRound))
      .map((run) => ({
        shapes: [window.shape, frame.shape],
        walls: run,
        inner: run.length >= allRound ? window.shape : undefined,
      }));
  }
}

const wallsBeside = (side: Segment, others: readonly Segment[], thickest: number): readonly Wall[] =>
  others.flatMap((other) => {
    const wall = wallBetween(side, other, SAME_PLACE);
    return wall && wall.thickness < thickest ? [wall] : [];
  });

/** Tells the same for points in one corner. Both ends of a rounded corner are one, as the other side's may be sharp. */
function cornersOf({ placeOf }: Drawing, arcs: Layout["solidArcs"]): (point: SolverPoint) => string {
  const rounded = new Map(arcs.flatMap(({ ends }) => ends.map((end) => [placeOf(end), placeOf(ends[0] ?? end)])));
  return (point) => rounded.get(placeOf(point)) ?? placeOf(point);
}

/** Joins the walls of one thickness that meet in a corner on both sides. */
function runsOf(walls: readonly Wall[], cornerAt: (point: SolverPoint) => string): readonly (readonly Wall[])[] {
  const endsOf = ({ side, other, thickness }: Wall): readonly [string, string] => {
    const endAt = (...both: readonly SolverPoint[]): string =>
      [...both.map(cornerAt).toSorted(), thickness.toFixed(2)].join(" ");
    return [endAt(side.a, other.a), endAt(side.b, other.b)];
  };
  const runs = new PointGroups();
  for (const wall of walls) runs.join(endsOf(wall));
  return [...groupBy(walls, (wall) => runs.of(endsOf(wall)[0])).values()];
}

/** They keep their thickness, and where one wall gets another one, so do all of its band. */
export const bandTraits = (drawing: Drawing, bands: readonly Band[]): readonly Trait[] =>
  bands.flatMap((band) => {
    const times = timesAsked(drawing, band);
    return band.walls.flatMap((wall) => wallTraits(drawing, wall, times));
  });

/** How many times as thick as it was drawn a band is asked to be. */
function timesAsked({ resized }: Drawing, { shapes, walls }: Band): number {
  const size = resized.find(
    ({ drawn, shapes: measured }) =>
      walls.some(({ thickness }) => Math.abs(drawn - thickness) < SAME_PLACE) &&
      shapes.some((shape) => measured.has(shape)),
  );
  return size ? size.asked / size.drawn : 1;
}

function wallTraits({ geometry, at }: Drawing, wall: Wall, times: number): readonly Trait[] {
  const { side, other, thickness } = wall;
  const width = lineDistance([side.a, side.b], other, at);
  const ends = [
    { a: other.a, b: side.a },
    { a: other.b, b: side.b },
  ].filter(({ a, b }) => dist2(geometry.position(a), geometry.position(b)) < OPPOSITE * thickness);
  return [
    changeTrait("gap", PLACES.band, together([width, 1 / width.drawn]), times),
    parallelTrait(PLACES.band, wall, at),
    ...ends.map((end) => tiltTrait("angle", TURNS.wallEnd, end, other, at)),
  ];
}
