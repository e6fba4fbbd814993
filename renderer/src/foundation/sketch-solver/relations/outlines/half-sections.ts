import { cross2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Layout } from "../../drawing/layout.ts";
import type { Outline } from "../../drawing/outline.ts";
import type { Shape } from "../../drawing/shape.ts";
import { lengthTraits } from "../../least-change/prices.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, PLACES } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { lineDistance } from "../measures.ts";
import { changeTrait } from "../trait-kinds.ts";

/** By shape, the axis of a turned part of which half the section is drawn: a dashed line on or beside which it lies. */
export function sectionAxes(drawing: Drawing, { outlines }: Layout): ReadonlyMap<Shape, SolverLine> {
  const shapes = new Set(outlines.map(({ shape }) => shape));
  // Dashed lines that are joined to an outline are its own, such as those at a bevelled corner.
  const free = drawing.lines.filter(({ isHelper, shape }) => isHelper && !shapes.has(shape));
  return new Map(
    outlines.flatMap((outline) => {
      const axis = free.find((line) => isBeside(drawing, outline, line));
      return axis ? [[outline.shape, axis] as const] : [];
    }),
  );
}

function isBeside({ geometry, near }: Drawing, { spots }: Outline, { a, b }: SolverLine): boolean {
  const from = geometry.position(a);
  const way = normalize2(sub2(geometry.position(b), from));
  const across = spots.map(({ place }) => cross2(way, sub2(place, from)));
  return across.every((distance) => distance > -near) || across.every((distance) => distance < near);
}

/** What a turned part is measured by: how far its corners are from its axis. The one at the bore gives way last. */
export const radiusTraits = (
  { lines, size, near, at }: Drawing,
  axes: ReadonlyMap<Shape, SolverLine>,
): readonly Trait[] =>
  [...axes].flatMap(([shape, axis]) => {
    const corners = new Set(lines.flatMap((line) => (line.shape === shape ? [line.a, line.b] : [])));
    const radii = [...corners].map((corner) => lineDistance([corner], axis, at));
    return radii
      .toSorted((one, other) => one.drawn - other.drawn)
      .flatMap((radius, i) =>
        radius.drawn < near
          ? [changeTrait("alignment", PLACES.onAxis / size, radius, 0)]
          : lengthTraits("extent", i === 0 ? LENGTHS.outline : LENGTHS.sectionCorner, radius),
      );
  });
