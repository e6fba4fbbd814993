import { dist2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { MOST_TERMS, SHORTEST } from "../drawing/measures.ts";
import type { ValueOf } from "../problem/equations.ts";
import { SolverGeometry } from "../problem/solver-geometry.ts";

import { changeOf } from "./prices.ts";
import type { Trait } from "./trait.ts";
import { SHARES } from "./weights.ts";

/** Where earlier changes have left equal things with so different sizes, they no longer follow each other. */
const UNLIKE = 0.5;
const slopes = new Float64Array(MOST_TERMS);

/**
 * What earlier changes have moved would rather go back to how it was drawn, but for a share also stay as the user sees it: so
 * it hardly jumps when something else changes.
 */
export function withShown(traits: readonly Trait[], drawing: Drawing, sketch: Sketch): readonly Trait[] {
  const shownAt = valuesIn(sketch, drawing);
  return traits.flatMap((trait) => {
    const shown = trait.measure(shownAt, slopes);
    if (trait.about === "alike" && Math.abs(changeOf(trait, shown)) > UNLIKE) return [];
    const hasMoved = Math.abs(shown - trait.drawn) > SHORTEST;
    if (!hasMoved || trait.kind === "limit" || (trait.kind === "length" && shown < SHORTEST)) return [trait];
    return [
      Object.assign({}, trait, { weight: trait.weight * (1 - SHARES.shown) }),
      Object.assign({}, trait, { weight: trait.weight * SHARES.shown, drawn: shown }),
    ];
  });
}

/** It has the same points as the drawing, and so the same unknowns; but what arcs measure follows from their ends. */
function valuesIn(sketch: Sketch, { arcs }: Drawing): ValueOf {
  const geometry = new SolverGeometry(sketch);
  const radii = new Map(
    arcs.flatMap(({ center, radius, ends: [end] }) =>
      end ? [[radius, dist2(geometry.position(center), geometry.position(end))] as const] : [],
    ),
  );
  return (unknown) => radii.get(unknown) ?? geometry.unknowns.valueOf(unknown);
}
