import { dist2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, ResizedDistance, Shape } from "../../drawing/drawing.ts";
import type { Layout, StraightSide } from "../../drawing/layout.ts";
import { doOverlap, narrowest, SAME_PLACE, type Outline } from "../../drawing/outline.ts";
import type { RoundSide } from "../../drawing/round-sides.ts";
import { sideBySide } from "../../drawing/side-by-side.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, TURNS } from "../../least-change/weights.ts";
import { PointGroups } from "../../problem/point-groups.ts";
import type { SolverLine, SolverPoint } from "../../problem/unknowns.ts";
import { changeTrait, lineDistance, tiltTrait, together } from "../trait-kinds.ts";

/** Fewer are equally thick by chance, unless one outline runs all along another. */
const FEWEST_WALLS = 3;
// Shares of the width and height of an outline. Above this one, a wall round it is a plate with an opening.
const PLATE = 0.6;
/** Up to this one, what goes on at one thickness is sheet. */
const SHEET = 0.2;
/** Up to so many times the thickness apart, ends lie across from each other. Beyond that the walls alone say where they meet. */
const OPPOSITE = 1.3;

/** Between two sides that run along each other. */
interface Wall {
  readonly thickness: number;
  /** At both, the points across from each other. */
  readonly ends: readonly (readonly [SolverPoint, SolverPoint])[];
  /** From which it is measured; between two arcs it goes along with what is beside it. */
  readonly outer?: SolverLine;
}

/** What goes on round corners at one distance: an outline and its offset, or the two sides of bent sheet. */
export interface Band {
  readonly shapes: readonly [Shape, Shape];
  readonly walls: readonly Wall[];
  readonly thickness: number;
  /** Whether all of them get as thick as one. */
  readonly isSheet: boolean;
  /** The outline that lies in the other one, if all of it runs along that. */
  readonly inner: Shape | undefined;
}

/** They keep that distance, and where one wall of sheet or of a rim gets another thickness, so do all. */
export const evenWallTraits = (drawing: Drawing, bands: readonly Band[]): readonly Trait[] =>
  bands.flatMap((band) => {
    const asked = askedThickness(drawing, band);
    if (asked && !band.isSheet) return [];
    return bandTraits(drawing, band, asked ? asked.asked / asked.drawn : 1);
  });

/** What one of its walls is asked to be, or another one that was as thick about what lies beside it. */
const askedThickness = ({ resized }: Drawing, band: Band): ResizedDistance | undefined =>
  resized.find(
    ({ shapes, drawn }) =>
      Math.abs(drawn - band.thickness) < SAME_PLACE &&
      (shapes.size > 1
        ? band.shapes.some((shape) => shapes.has(shape))
        : band.shapes.every((shape) => shapes.has(shape))),
  );

/** So many times as thick as it was drawn. */
export function bandTraits({ geometry, at }: Drawing, { walls, thickness }: Band, times = 1): readonly Trait[] {
  const isSquare = (b: SolverPoint, a: SolverPoint): boolean =>
    dist2(geometry.position(a), geometry.position(b)) < OPPOSITE * thickness;
  return walls.flatMap(({ ends, outer }) => {
    const [a, b] = ends.map(([point]) => point);
    if (!outer || !a || !b) return [];
    const length = dist2(geometry.position(a), geometry.position(b));
    return [
      // Where it can't keep its thickness, it gets another one from end to end.
      tiltTrait("gap", (2 * PLACES.evenWall * length) / thickness, { a, b }, outer, at),
      ...ends.flatMap(([end, across]) => {
        const width = lineDistance([end], outer, at);
        const distance = changeTrait("gap", PLACES.evenWall, together([width, 1 / width.drawn]), times);
        const side = { a: across, b: end };
        return isSquare(end, across) ? [distance, tiltTrait("angle", TURNS.wallEnd, side, outer, at)] : [distance];
      }),
    ];
  });
}

export function bandsOf(drawing: Drawing, { outlines, frameOf, straight, round }: Layout): readonly Band[] {
  const { geometry, at, placeOf } = drawing;
  const lines = groupBy(straight, ({ shape }) => shape);
  const arcs = groupBy(
    round.filter(({ isCircle }) => !isCircle),
    ({ shape }) => shape,
  );
  /** Of the ends of arcs, the first one's place: they are one corner, which one of two outlines may have sharp. */
  const cornerAt = new Map(
    [...arcs.values()]
      .flat()
      .flatMap(({ ends }) => ends.map((end) => [placeOf(end), placeOf(ends[0] ?? end)] as const)),
  );
  const cornerPlace = (point: SolverPoint): string => cornerAt.get(placeOf(point)) ?? placeOf(point);
  const countOf = ({ shape }: Outline): number => (lines.get(shape)?.length ?? 0) + (arcs.get(shape)?.length ?? 0);
  return outlines.flatMap((outline, i) =>
    outlines
      .slice(0, i + 1)
      .flatMap((other) => (doOverlap(outline.box, other.box) ? bandsBetween(outline, other) : [])),
  );

  function bandsBetween(outline: Outline, other: Outline): readonly Band[] {
    const both = [outline, other];
    const shapes = [outline.shape, other.shape] as const;
    const thickest = PLATE * Math.min(...both.map(narrowest));
    const all = [...wallsBetween(lines, shapes, wallAlong), ...wallsBetween(arcs, shapes, wallAround)].filter(
      (wall) => wall.thickness < thickest,
    );
    return runsOf(all).flatMap((walls) => {
      const isWhole = outline !== other && walls.length > 1 && walls.length >= Math.min(...both.map(countOf));
      if (!isWhole && walls.length < FEWEST_WALLS) return [];
      const thickness = walls[0]?.thickness ?? 0;
      const isSheet = isWhole || (outline === other && thickness < SHEET * narrowest(outline));
      const inner = isWhole ? both.find((each) => frameOf(each) !== undefined)?.shape : undefined;
      return [{ shapes, walls, thickness, isSheet, inner }];
    });
  }

  /** Walls of one thickness that meet in a corner on both sides, or in a rounded one, go on as one. */
  function runsOf(walls: readonly Wall[]): readonly (readonly Wall[])[] {
    const corners = new PointGroups();
    const cornerOf = new Map(
      walls.map((wall) => {
        const thickness = wall.thickness.toFixed(2);
        const both = wall.ends.map(([end, across]) => {
          const [one, other] = [cornerPlace(end), cornerPlace(across)];
          return one < other ? `${one} ${other} ${thickness}` : `${other} ${one} ${thickness}`;
        });
        corners.join(both);
        return [wall, both[0] ?? ""];
      }),
    );
    return [...groupBy(walls, (wall) => corners.of(cornerOf.get(wall) ?? "")).values()];
  }

  function wallAround(inner: RoundSide, outer: RoundSide): Wall | undefined {
    const thickness = Math.abs(at(outer.radius) - at(inner.radius));
    const isAround = dist2(geometry.position(inner.center), geometry.position(outer.center)) < SAME_PLACE;
    if (!isAround || thickness < SAME_PLACE) return undefined;
    const ends = inner.ends.flatMap((end, i) => {
      const across = outer.ends[i];
      return across ? [[end, across] as const] : [];
    });
    return { thickness, ends };
  }
}

function wallsBetween<Each>(
  sides: ReadonlyMap<Shape, readonly Each[]>,
  [shape, other]: readonly [Shape, Shape],
  wallOf: (one: Each, next: Each) => Wall | undefined,
): readonly Wall[] {
  const [own, others] = [sides.get(shape) ?? [], sides.get(other) ?? []];
  const walls: Wall[] = [];
  // Of all pairs, few have a wall between them.
  for (const one of own) {
    for (const next of others) {
      if (next === one) break;
      const wall = wallOf(one, next);
      if (wall) walls.push(wall);
    }
  }
  return walls;
}

function wallAlong(inner: StraightSide, outer: StraightSide): Wall | undefined {
  const turn = inner.wayX * outer.wayY - inner.wayY * outer.wayX;
  if (Math.abs(turn) * inner.length > SAME_PLACE) return undefined;
  const { nearest, farthest, shared, isSameWay } = sideBySide(inner, outer);
  // A roof may go on in the same line behind its chimney, and stairs with the next step.
  if (nearest < SAME_PLACE || farthest - nearest > SAME_PLACE || shared < SAME_PLACE) return undefined;
  const [first, last] = isSameWay ? [outer.a, outer.b] : [outer.b, outer.a];
  const ends = [
    [inner.a, first],
    [inner.b, last],
  ] as const;
  return { thickness: nearest, ends, outer };
}
