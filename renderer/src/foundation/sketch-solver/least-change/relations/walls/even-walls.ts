import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { PointGroups } from "../../../problem/point-groups.ts";
import type { Drawing, Shape } from "../../drawing.ts";
import { doOverlap, narrowest, type Figure } from "../../figure.ts";
import type { Layout } from "../../layout.ts";
import type { Trait } from "../../trait.ts";
import { areLike } from "../holes/like-windows.ts";

import { SAME_DISTANCE, sideOf, wallAlong, wallAround, type Wall } from "./wall-between.ts";

/** Fewer are equally thick by chance, unless they are all that an outline has. */
const FEWEST_WALLS = 3;
// Shares of the width and height of an outline. Above this one, a wall round it is a plate with an opening...
const THICK = 0.6;
/** ...and what runs along a part of it, such as the other side of a nut, has nothing to do with it. */
const PARTLY = 0.33;
/** Up to this one, what goes on at one thickness is sheet. */
const THIN = 0.2;

/** What goes on round corners at one distance: an outline and its offset, or the two sides of bent sheet. */
export interface Band {
  readonly shapes: readonly [Shape, Shape];
  readonly walls: readonly Wall[];
  /** Whether all of them get as thick as one. */
  readonly isSheet: boolean;
  /** The outline that lies in the other one, if all of it runs along that. */
  readonly inner: Shape | undefined;
}

/** They keep that distance, and where one wall of sheet or of a rim gets another thickness, so do all. */
export const evenWallTraits = ({ resized }: Drawing, bands: readonly Band[]): readonly Trait[] =>
  bands.flatMap(({ shapes, walls, isSheet }) => {
    const thickness = walls[0]?.thickness ?? 0;
    const asked = resized.find(
      ({ shapes: tied, drawn }) =>
        shapes.every((shape) => tied.has(shape)) && Math.abs(drawn - thickness) < SAME_DISTANCE,
    );
    if (asked && !isSheet) return [];
    return walls.flatMap(({ traits }) => traits(asked ? asked.asked / asked.drawn : 1));
  });

export function bandsOf(drawing: Drawing, { figures, frameOf, straight, round }: Layout): readonly Band[] {
  const lines = groupBy(
    straight.map((line) => sideOf(line, drawing.at)),
    ({ line }) => line.shape,
  );
  const arcs = groupBy(
    round.filter(({ isCircle }) => !isCircle),
    ({ shape }) => shape,
  );
  const countOf = ({ shape }: Figure): number => (lines.get(shape)?.length ?? 0) + (arcs.get(shape)?.length ?? 0);
  return figures.flatMap((figure, i) =>
    figures.slice(0, i + 1).flatMap((other) => (doOverlap(figure.box, other.box) ? bandsBetween(figure, other) : [])),
  );

  function areTwins(one: Figure, next: Figure): boolean {
    return one !== next && frameOf(one) !== undefined && frameOf(one) === frameOf(next) && areLike(one, next);
  }

  function bandsBetween(figure: Figure, other: Figure): readonly Band[] {
    const both = [figure, other];
    const shapes = [figure.shape, other.shape] as const;
    const width = Math.min(...both.map(narrowest));
    const runs = runsOf([
      ...wallsBetween(lines, shapes, (one, next) => wallAlong(drawing, one, next, THICK * width)),
      ...wallsBetween(arcs, shapes, (one, next) => wallAround(drawing, one, next)),
    ]);
    return runs.flatMap((walls) => {
      const thickness = walls[0]?.thickness ?? 0;
      const isWhole = figure !== other && walls.length > 1 && walls.length >= Math.min(...both.map(countOf));
      if (thickness > (isWhole ? THICK : PARTLY) * width || !(isWhole || walls.length >= FEWEST_WALLS)) return [];
      // Pockets that are alike are spread evenly instead, whatever room is left beside them.
      if (!isWhole && figure !== other && both.some((each) => figures.some((next) => areTwins(each, next)))) return [];
      const isSheet = isWhole || (figure === other && thickness < THIN * width);
      const inner = isWhole ? both.find((each) => frameOf(each) !== undefined)?.shape : undefined;
      return [{ shapes, walls, isSheet, inner }];
    });
  }

  /** Walls of one thickness that meet in a corner on both sides go on as one. */
  function runsOf(walls: readonly Wall[]): readonly (readonly Wall[])[] {
    const corners = new PointGroups();
    const cornerOf = new Map(
      walls.map((wall) => {
        const both = wall.ends.map(
          (across) => across.map(drawing.placeOf).toSorted().join(" ") + wall.thickness.toFixed(2),
        );
        corners.join(both);
        return [wall, both[0] ?? ""];
      }),
    );
    return [...groupBy(walls, (wall) => corners.of(cornerOf.get(wall) ?? "")).values()];
  }
}

function wallsBetween<Each>(
  sides: ReadonlyMap<Shape, readonly Each[]>,
  [shape, other]: readonly [Shape, Shape],
  wallOf: (one: Each, next: Each) => Wall | undefined,
): readonly Wall[] {
  const walls: Wall[] = [];
  const [own, others] = [sides.get(shape) ?? [], sides.get(other) ?? []];
  for (const one of own) {
    for (const next of others) {
      if (next === one) break;
      const wall = wallOf(one, next);
      if (wall) walls.push(wall);
    }
  }
  return walls;
}
