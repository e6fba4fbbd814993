import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, Shape } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import { doOverlap, narrowest, SAME_PLACE, type Outline } from "../../drawing/outline.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, TURNS } from "../../least-change/weights.ts";
import { PointGroups } from "../../problem/point-groups.ts";
import type { SolverPoint } from "../../problem/unknowns.ts";
import { lineDistance, together } from "../measures.ts";
import { changeTrait, tiltTrait } from "../trait-kinds.ts";

import { parallelTrait, wallBetween, type Wall } from "./wall.ts";

// Shares of the width and height of an outline.
/** Up to this one, what goes on at one thickness is sheet. */
const SHEET = 0.2;
/** Above this one, a wall round an opening is a plate. */
const PLATE = 0.45;
/** Fewer are equally thick by chance, unless one outline runs all along another. */
const FEWEST_WALLS = 3;
/** Up to so many times the thickness apart, ends lie across from each other. Beyond that the walls alone say where they meet. */
const OPPOSITE = 1.3;

/** Walls that go on round corners at one thickness: between an outline and its offset, or the two sides of bent sheet. */
export interface Band {
  readonly shapes: readonly [Shape, Shape];
  readonly walls: readonly Wall[];
  readonly thickness: number;
  /** The outline that lies in the other one, if all of it runs along that. */
  readonly inner: Shape | undefined;
}

/** They keep their thickness, and where one of them gets another one, so do all. */
export const bandTraits = (drawing: Drawing, bands: readonly Band[]): readonly Trait[] =>
  bands.flatMap((band) => {
    const times = timesAsked(drawing, band);
    return band.walls.flatMap((wall) => wallTraits(drawing, wall, times));
  });

/** How many times as thick as it was drawn a wall is asked to be. */
function timesAsked({ resized }: Drawing, { shapes, thickness }: Band): number {
  const size = resized.find(
    ({ drawn, shapes: measured }) =>
      Math.abs(drawn - thickness) < SAME_PLACE && shapes.some((shape) => measured.has(shape)),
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

export function bandsOf({ placeOf }: Drawing, { outlines, frameOf, segments, solidArcs }: Layout): readonly Band[] {
  const sides = groupBy(segments, ({ shape }) => shape);
  /** Of the ends of arcs, the first one's place: they are one corner, which one of two outlines may have sharp. */
  const cornerAt = new Map(
    solidArcs.flatMap(({ ends }) => ends.map((end) => [placeOf(end), placeOf(ends[0] ?? end)] as const)),
  );
  const cornerPlace = (point: SolverPoint): string => cornerAt.get(placeOf(point)) ?? placeOf(point);
  return outlines.flatMap((outline, i) =>
    outlines
      .slice(0, i + 1)
      .flatMap((other) => (doOverlap(outline.box, other.box) ? bandsBetween(outline, other) : [])),
  );

  function bandsBetween(outline: Outline, other: Outline): readonly Band[] {
    const both = [outline, other];
    const thickest = (outline === other ? SHEET : PLATE) * Math.min(...both.map(narrowest));
    const [own = [], others = []] = both.map(({ shape }) => sides.get(shape));
    const walls = own.flatMap((side, i) =>
      (outline === other ? own.slice(0, i) : others).flatMap((next) => wallBetween(side, next, SAME_PLACE) ?? []),
    );
    return runsOf(walls.filter(({ thickness }) => thickness < thickest)).flatMap((run) => {
      const isWhole = outline !== other && run.length >= Math.min(own.length, others.length);
      if (!isWhole && run.length < FEWEST_WALLS) return [];
      const inner = isWhole ? both.find((each) => frameOf(each) !== undefined)?.shape : undefined;
      return [{ shapes: [outline.shape, other.shape], walls: run, thickness: run[0]?.thickness ?? 0, inner }];
    });
  }

  /** Walls of one thickness that meet in a corner on both sides, or in a rounded one, go on as one. */
  function runsOf(walls: readonly Wall[]): readonly (readonly Wall[])[] {
    const corners = new PointGroups();
    for (const wall of walls) corners.join(cornersOf(wall));
    return [...groupBy(walls, (wall) => corners.of(cornersOf(wall)[0])).values()];
  }

  function cornersOf({ side, other, thickness }: Wall): readonly [string, string] {
    const between = (...both: readonly SolverPoint[]): string =>
      [...both.map(cornerPlace).toSorted(), thickness.toFixed(2)].join(" ");
    return [between(side.a, other.a), between(side.b, other.b)];
  }
}
