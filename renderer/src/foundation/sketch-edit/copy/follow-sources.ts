import { sameContent } from "#foundation/basics/values/same-content.ts";
import { succeedingCopies } from "#foundation/model/profiles/succession/succeeding-copies.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";

import { repeatAnew } from "./repeat-anew.ts";

/** The ids of all copies in a sketch's patterns. */
export const patternedIds = ({ patterns = [] }: Pick<Sketch, "patterns">): ReadonlySet<string> =>
  new Set(patterns.flatMap(({ created }) => created));

/**
 * After a pattern has got another count: further patterns that repeat all its copies, as a ring of rows does, go on
 * repeating all. Those that repeat some of them wait for what is gone.
 */
export function followSources(previous: Sketch, composer: SketchComposer): void {
  const before = patternedIds(previous);
  let now = patternedIds(composer.data);
  let follow = succeedingCopies(previous, composer.data);
  for (const { awaited = [], ...pattern } of previous.patterns ?? []) {
    const isGone = (id: string): boolean => before.has(id) && !now.has(id);
    const followed = awaited.length > 0 ? pattern.sources : follow(pattern.sources);
    const sources = [...followed.filter((id) => !isGone(id)), ...awaited.filter((id) => now.has(id))];
    if (sources.length === 0 || sameContent(sources, pattern.sources)) continue;
    const waiting = [...followed.filter(isGone), ...awaited.filter((id) => !now.has(id))];
    const changed = { ...pattern, sources, ...(waiting.length > 0 && { awaited: waiting }) };
    // One whose direction began at a copy that is gone can't go on.
    if (repeatAnew(composer, changed, new Set(pattern.sources))) continue;
    now = patternedIds(composer.data);
    follow = succeedingCopies(previous, composer.data);
  }
}
