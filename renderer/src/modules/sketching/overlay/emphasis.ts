/*
 * Collects the states of a session's items by id and returns a lookup for them. Each mark appends
 * its word, so an item in several states carries them in the order of the calls; an id without a
 * mark gives an empty string.
 */
import type { ProjectionStatus } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { projectedEntityIds } from "#foundation/sketch-edit/project/projected-geometry.ts";

import type { SketchSession } from "../session/sketch-session.ts";

/** The states of an item as words for the style sheet, such as "determined selected". */
export type StateOf = (id: string) => string;

export function itemStates(
  { sketch, selection, determined, problem }: Pick<SketchSession, "sketch" | "selection" | "determined" | "problem">,
  projections: readonly ProjectionStatus[] = [],
): StateOf {
  const states = new Map<string, string>();
  const mark = (state: string, ids: Iterable<string>): void => {
    // Two failing constraints may refer to the same point; the set keeps "conflict" from being
    // added twice.
    for (const id of new Set(ids)) states.set(id, states.has(id) ? `${states.get(id)} ${state}` : state);
  };
  const culprits = new Set(problem?.ids);
  const lost = new Set(projections.filter(({ status }) => status !== "ok").map(({ id }) => id));
  const projectedBy = (ids: ReadonlySet<string>): readonly string[] =>
    sketch.projections?.flatMap(({ id, entities }) => (ids.has(id) ? entities : [])) ?? [];
  // What a failing constraint or dimension refers to is shown in conflict along with it.
  const held = [...sketch.constraints, ...sketch.dimensions].flatMap(({ id, refs }) => (culprits.has(id) ? refs : []));
  mark("determined", determined ?? []);
  mark("projected", projectedEntityIds(sketch));
  mark("frozen", projectedBy(lost));
  mark("conflict", [...culprits, ...held, ...projectedBy(culprits)]);
  mark("selected", selection);
  return (id) => states.get(id) ?? "";
}
