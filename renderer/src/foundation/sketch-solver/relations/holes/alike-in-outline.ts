import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { levelsOf } from "../../drawing/levels.ts";
import {
  alongTerms,
  middleOf,
  SIDES,
  sidesOf,
  WAYS,
  widthOf,
  type Axis,
  type Outline,
  type Spot,
} from "../../drawing/outline.ts";
import { joinTerms } from "../../drawing/terms.ts";
import type { Trait } from "../../least-change/trait.ts";
import { PLACES, SHARES } from "../../least-change/weights.ts";
import { MOST_TERMS } from "../../solving/minimising/cost.ts";
import { alikeTraits, reachBetween, type Reach } from "../alike.ts";
import { yielding } from "../arcs/arc-bend.ts";
import { placeTrait } from "../trait-kinds.ts";

import type { Contents } from "./contents.ts";
import { areAlike, areLike } from "./windows.ts";

/** A share of two steps: by hand they are hardly ever quite even. */
const SAME_STEP = 0.03;

/**
 * Things in one outline that are level with each other, or stand there on even steps or with even room between, go on doing
 * so, and windows that are as wide or as high as each other go on being so.
 */
export function alikeInOutlineTraits(contents: Contents): readonly Trait[] {
  const { drawing, bases } = contents;
  const { at, size, near, moves, resized } = drawing;
  const all = [...bases, ...holesAtEnds(contents)];
  return [...groupBy(all, ([, frame]) => frame)].flatMap(([frame, own]) => {
    const inside = own.map(([outline]) => outline);
    return WAYS.flatMap(([axis]) => {
      const rows = levelsOf(inside, (outline) => middleOf(outline, axis), near);
      return [
        ...rows.flatMap((row) => keepLevel(row, axis)),
        ...rows.flatMap((row) => keepRoom(frame, row, axis === 0 ? 1 : 0)),
        ...keepSteps(inside, axis),
        ...keepWidths(inside, axis),
      ];
    });
  });

  function keepLevel(row: readonly Outline[], axis: Axis): readonly Trait[] {
    const pairs = row.slice(1).map((outline, i) => [row[i] ?? outline, outline]);
    return pairs.flatMap((pair) => keepBalance(contents, pair, [-1, 1], axis, PLACES.levelHoles));
  }

  function keepSteps(row: readonly Outline[], axis: Axis): readonly Trait[] {
    const steps = levelsOf(row, (outline) => middleOf(outline, axis), near).flatMap((level) => level.slice(0, 1));
    return steps.slice(2).flatMap((next, i) => {
      const [former = next, outline = next] = steps.slice(i);
      const both = middleOf(next, axis) - middleOf(former, axis);
      const weight = (PLACES.evenSteps * size) / both;
      return keepBalance(contents, [former, outline, next], [1, -2, 1], axis, weight, SAME_STEP * both);
    });
  }

  /** Only where there is as much of it beside the sides of their frame. */
  function keepRoom(frame: Outline, row: readonly Outline[], axis: Axis): readonly Trait[] {
    if (row.length < 2 || moves.some(({ shapes }) => row.some(({ shape }) => shapes.has(shape)))) return [];
    const [low, high] = sidesOf(frame, axis);
    const inOrder = row.toSorted((one, other) => middleOf(one, axis) - middleOf(other, axis));
    const ends = [low, ...inOrder.flatMap((outline) => sidesOf(outline, axis)), high];
    const rooms = ends.flatMap((to, i) => {
      const from = i % 2 === 1 ? ends[i - 1] : undefined;
      return from && to ? [reachBetween(from, to, axis)] : [];
    });
    const [first, ...others] = rooms;
    if (!first || others.some(({ length }) => Math.abs(length - first.length) > near)) return [];
    return others.flatMap((room) =>
      alikeTraits("alignment", PLACES.evenSteps, [room, first], widthOf(frame, axis), at),
    );
  }

  /** Where one gets another size, so do only those that are like it altogether; holes and slots may differ. */
  function keepWidths(inside: readonly Outline[], axis: Axis): readonly Trait[] {
    const windows = inside.filter(({ shape }) => !contents.bores.has(shape));
    return windows.flatMap((outline, i) => {
      const alike = windows.slice(0, i).filter((other) => {
        const isAsked = resized.some(({ shapes }) => shapes.has(other.shape));
        return isAsked ? areLike(outline, other) : areAlike(outline, other, axis);
      });
      const width = widthOf(outline, axis);
      return [...new Set([...alike.slice(0, 1), ...alike.slice(-1)])].flatMap((twin) =>
        alikeTraits("twins", PLACES.twins, [extentOf(outline, axis), extentOf(twin, axis)], width, at).map((trait) =>
          yielding(trait, SHARES.smallerWindow),
        ),
      );
    });
  }
}

function extentOf(outline: Outline, axis: Axis): Reach {
  const [low, high] = sidesOf(outline, axis);
  return low && high ? reachBetween(low, high, axis) : { length: 1, terms: [] };
}

/** The middles of outlines, each times its factor, go on adding up to nothing if they do. */
export function keepBalance(
  { drawing: { at, size, near }, goesFar }: Contents,
  balanced: readonly Outline[],
  factors: readonly number[],
  axis: Axis,
  weight: number,
  most = near,
): readonly Trait[] {
  const sum = balanced.reduce((total, outline, i) => total + middleOf(outline, axis) * (factors[i] ?? 0), 0);
  if (Math.abs(sum) > most || balanced.some(({ shape }) => goesFar(shape))) return [];
  const terms = joinTerms(
    balanced.flatMap((outline, i) =>
      sidesOf(outline, axis).flatMap((spot) => alongTerms(spot.point, WAYS[axis][1], (factors[i] ?? 0) / 2)),
    ),
  );
  return terms.length > MOST_TERMS ? [] : [placeTrait("alignment", weight, terms, size, at)];
}

/** Those in the round ends of arms: they belong to these, but also to the row that leads there. */
function holesAtEnds({ drawing, layout }: Contents): readonly (readonly [Outline, Outline])[] {
  const { geometry, at } = drawing;
  return layout.round.flatMap((wall) => {
    const { shape, center, radius, isCircle } = wall;
    const frame = layout.framing.find((each) => each.shape === shape);
    if (!frame || !isCircle || !layout.isHole(wall)) return [];
    const [x, y] = geometry.position(center);
    const reach = at(radius);
    const spots = SIDES.map((out): Spot => {
      const place: Vec2 = [x + reach * out[0], y + reach * out[1]];
      return { point: center, radius, isCircle, out, place };
    });
    return [[{ shape, spots, box: [x - reach, y - reach, x + reach, y + reach], curves: [] }, frame]];
  });
}
