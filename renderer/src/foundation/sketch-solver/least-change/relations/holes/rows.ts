import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { MOST_TERMS } from "../../../solving/minimising/cost.ts";
import {
  alongTerms,
  middleOf,
  SIDES,
  sidesOf,
  WAYS,
  widthOf,
  type Axis,
  type Figure,
  type Spot,
} from "../../figure.ts";
import { joinTerms, placeTrait, type Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";
import { levelsOf } from "../levels.ts";

import type { Contents } from "./contents.ts";

/** A share of two steps: by hand they are hardly ever quite even. */
const SAME_STEP = 0.03;

/** What is level with each other in an outline, or stands there on even steps or with even room between, goes on doing so. */
export function rowTraits(contents: Contents): readonly Trait[] {
  const { drawing, layout, bases, frames, standing } = contents;
  const { geometry, at, size, near } = drawing;
  const { framing, round, isHole } = layout;
  const inRows = [new Map([...frames, ...holesAtEnds()]), standing];
  return [
    ...WAYS.flatMap(([axis]) => rowsIn(frames, axis, near).flatMap((row) => keepRow(row, axis))),
    ...inRows.flatMap((framed) =>
      WAYS.flatMap(([axis]) => [
        ...rowsIn(framed, axis, near).flatMap((row) => keepSteps(row, axis === 0 ? 1 : 0)),
        ...likesIn(framed, axis, near).flatMap((likes) => keepSteps(likes, axis)),
      ]),
    ),
    ...WAYS.flatMap(([axis]) =>
      rowsIn(bases, axis, near).flatMap((row) => keepEvenRoom(contents, row, axis === 0 ? 1 : 0)),
    ),
  ];

  /** Those in the round ends of arms: they belong to these, but also to the row that leads there. */
  function holesAtEnds(): readonly (readonly [Figure, Figure])[] {
    const byShape = new Map(framing.map((frame) => [frame.shape, frame]));
    return round.flatMap((wall) => {
      const { shape, center, radius, isCircle } = wall;
      const frame = byShape.get(shape);
      if (!frame || !isCircle || !isHole(wall)) return [];
      const [x, y] = geometry.position(center);
      const reach = at(radius);
      const spots = SIDES.map((out): Spot => {
        const place: Vec2 = [x + reach * out[0], y + reach * out[1]];
        return { point: center, radius, isCircle, out, place };
      });
      return [[{ shape, spots, box: [x - reach, y - reach, x + reach, y + reach], curves: [] }, frame]];
    });
  }

  /** What is level with each other stays so. */
  function keepRow(row: readonly Figure[], axis: Axis): readonly Trait[] {
    return row
      .slice(1)
      .flatMap((figure, i) => keepBalance(contents, [row[i] ?? figure, figure], [-1, 1], axis, PLACES.levelHoles));
  }

  /** What stands on even steps along an axis goes on doing so. */
  function keepSteps(spaced: readonly Figure[], axis: Axis): readonly Trait[] {
    const steps = levelsOf(spaced, (figure) => middleOf(figure, axis), near).flatMap((level) => level.slice(0, 1));
    return steps.flatMap((figure, i) => {
      const [former, next] = [steps[i - 1], steps[i + 1]];
      if (!former || !next) return [];
      const both = middleOf(next, axis) - middleOf(former, axis);
      return keepBalance(
        contents,
        [former, figure, next],
        [1, -2, 1],
        axis,
        (PLACES.evenSteps * size) / both,
        SAME_STEP * both,
      );
    });
  }
}

/** The middles of figures, each times its factor, go on adding up to nothing if they do. */
export function keepBalance(
  { drawing: { at, size, near }, goesFar }: Contents,
  balanced: readonly Figure[],
  factors: readonly number[],
  axis: Axis,
  weight: number,
  most = near,
): readonly Trait[] {
  const sum = balanced.reduce((total, figure, i) => total + middleOf(figure, axis) * (factors[i] ?? 0), 0);
  if (Math.abs(sum) > most || balanced.some(({ shape }) => goesFar(shape))) return [];
  const along = WAYS[axis][1];
  const terms = joinTerms(
    balanced.flatMap((figure, i) =>
      sidesOf(figure, axis).flatMap((spot) => alongTerms(spot.point, along, (factors[i] ?? 0) / 2)),
    ),
  );
  return terms.length > MOST_TERMS ? [] : [placeTrait("alignment", weight, terms, size, at)];
}

/** Where all in a row have as much room between them as beside the sides of their frame, they go on having it. */
function keepEvenRoom(
  { drawing: { at, moves, near }, bases }: Contents,
  row: readonly Figure[],
  axis: Axis,
): readonly Trait[] {
  const frame = row[0] && bases.get(row[0]);
  const isAsked = moves.some(({ shapes }) => row.some(({ shape }) => shapes.has(shape)));
  if (!frame || row.length < 2 || isAsked) return [];
  const inOrder = row.toSorted((one, other) => one.box[axis] - other.box[axis]);
  const [low, high] = sidesOf(frame, axis);
  const ends = [low, ...inOrder.flatMap((figure) => sidesOf(figure, axis)), high];
  const gaps = ends.flatMap((to, i) => {
    const from = i % 2 === 1 ? ends[i - 1] : undefined;
    return from && to ? [{ from, to, width: to.place[axis] - from.place[axis] }] : [];
  });
  const widths = gaps.map(({ width }) => width);
  if (Math.max(...widths) - Math.min(...widths) > near) return [];
  const along = WAYS[axis][1];
  return gaps.slice(1).map(({ from, to }, i) => {
    const former = gaps[i] ?? { from, to };
    const terms = [to, from, former.to, former.from].flatMap(({ point }, end) =>
      alongTerms(point, along, end % 3 === 0 ? 1 : -1),
    );
    return placeTrait("alignment", PLACES.evenRoom, joinTerms(terms), to.place[axis] - former.from.place[axis], at);
  });
}

type Framed = ReadonlyMap<Figure, Figure>;
type Groups = readonly (readonly Figure[])[];

const inFrames = (framed: Framed): Groups => [...groupBy(framed.keys(), (figure) => framed.get(figure)).values()];

/** Those in one frame whose middles are level along an axis. */
const rowsIn = (framed: Framed, axis: Axis, near: number): Groups =>
  inFrames(framed).flatMap((figures) => levelsOf(figures, (figure) => middleOf(figure, axis), near));

/** Those in one frame that are as wide as each other along an axis. */
const likesIn = (framed: Framed, axis: Axis, near: number): Groups =>
  inFrames(framed).flatMap((figures) => levelsOf(figures, (figure) => widthOf(figure, axis), near));
