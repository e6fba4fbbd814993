import { MOST_TERMS, SHORTEST } from "../drawing/measures.ts";
import type { ValueOf } from "../problem/equations.ts";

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
export const withShown = (traits: readonly Trait[], shownAt: ValueOf): readonly Trait[] =>
  traits.flatMap((trait) => {
    const shown = trait.measure(shownAt, slopes);
    if (trait.about === "alike" && Math.abs(changeOf(trait, shown)) > UNLIKE) return [];
    // The radii of arcs aren't known there.
    const hasMoved = Math.abs(shown - trait.drawn) > SHORTEST;
    if (!hasMoved || trait.kind === "limit" || (trait.kind === "length" && shown < SHORTEST)) return [trait];
    return [
      Object.assign({}, trait, { weight: trait.weight * (1 - SHARES.shown) }),
      Object.assign({}, trait, { weight: trait.weight * SHARES.shown, drawn: shown }),
    ];
  });
