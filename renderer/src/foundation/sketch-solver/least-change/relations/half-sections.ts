import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Unknown } from "../../problem/unknowns.ts";
import { AXES, type Drawing, type DrawnLine, type Shape } from "../drawing.ts";
import type { Figure, Layout } from "../layout.ts";

/** Millimetres. */
const SAME = 1e-6;
const ON_AXIS = 0.02;
/** The share of a section that must lie beside its axis. */
const ALONG = 0.9;

/** A level or an upright dashed line. */
export interface SectionAxis {
  readonly across: "x" | "y";
  readonly place: Unknown;
  readonly from: number;
  readonly to: number;
}

/** By shape, the dashed line on or beside which it lies, as half the section of a turned part does. */
export function sectionAxes({ at, lines }: Drawing, { figures, frameOf }: Layout): ReadonlyMap<Shape, SectionAxis> {
  const drawn = new Set(figures.map(({ shape }) => shape));
  const axes = [...groupBy(lines, ({ shape }) => shape)].flatMap(([shape, [line, ...others]]) =>
    line?.isHelper && others.length === 0 && !drawn.has(shape) ? axisAlong(line) : [],
  );
  if (axes.length === 0) return new Map();
  return new Map(
    figures.flatMap((figure) => {
      const beside = frameOf(figure) ? [] : axes.filter((axis) => boreOf(figure, axis) > -ON_AXIS);
      const [nearest] = beside.toSorted((one, other) => boreOf(figure, one) - boreOf(figure, other));
      return nearest ? [[figure.shape, nearest] as const] : [];
    }),
  );

  function axisAlong({ a, b }: DrawnLine): readonly SectionAxis[] {
    return AXES.flatMap((across) => {
      const along = across === "x" ? "y" : "x";
      const [from = 0, to = 0] = [at(a[along]), at(b[along])].toSorted((one, other) => one - other);
      return Math.abs(at(b[across]) - at(a[across])) < SAME ? [{ across, place: a[across], from, to }] : [];
    });
  }

  /** Its radius, and less than nothing where the figure doesn't lie on one side of the axis. */
  function boreOf({ box: [left, low, right, high] }: Figure, { across, place, from, to }: SectionAxis): number {
    const [near, far, start, end] = across === "x" ? [left, right, low, high] : [low, high, left, right];
    const isBeside = Math.min(end, to) - Math.max(start, from) > ALONG * (end - start);
    return isBeside ? Math.max(near - at(place), at(place) - far) : -Infinity;
  }
}
