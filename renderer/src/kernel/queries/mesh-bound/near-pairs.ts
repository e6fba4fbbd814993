import { vecDot } from "#foundation/basics/math/vec3.ts";

import { liesIn, spanOver, straddles } from "./facet-sides.ts";
import type { Facet } from "./facets.ts";

const MAX_NEAR_PAIRS = 40_000;

/** The pairs of facets, one of each mesh, between which the bodies may share a volume. */
export class NearPairs {
  readonly pairs: (readonly [a: Facet, b: Facet])[] = [];
  readonly #epsilon: number;
  readonly #flatFacesMet = new Map<Facet, Set<number>>();

  constructor(epsilon: number) {
    this.#epsilon = epsilon;
  }

  get isFull(): boolean {
    return this.pairs.length > MAX_NEAR_PAIRS;
  }

  offer(a: Facet, b: Facet): void {
    if (this.#matters(a, b)) this.pairs.push([a, b]);
  }

  #matters(a: Facet, b: Facet): boolean {
    const epsilon = this.#epsilon;
    const overB = spanOver(b, a);
    if (straddles(overB, epsilon) && straddles(spanOver(a, b), epsilon)) return true;
    if (a.dev === 0 && b.dev === 0) return liesIn(overB, epsilon) && vecDot(a.normal, b.normal) > 0;
    if (a.dev > 0 && b.dev > 0) return true;
    // A curved facet is measured against a whole flat face, so one pair stands for all of them.
    const [curved, { face }] = a.dev > 0 ? [a, b] : [b, a];
    const met = this.#flatFacesMet.get(curved) ?? new Set();
    const isFirst = !met.has(face);
    this.#flatFacesMet.set(curved, met.add(face));
    return isFirst;
  }
}
