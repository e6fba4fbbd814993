/*
 * Words the difference between two history snapshots as one sentence. Additions are counted for
 * five kinds of things, removals and changes for steps alone. Whatever else a turn did falls to a
 * general phrase that uses the caller's count.
 */
import { countText, type Count } from "#foundation/basics/text/count-text.ts";
import { joinWithAnd } from "#foundation/basics/text/join-with-and.ts";
import type { HistorySnapshot } from "#store/document/document-state.ts";

import { addedSince, changedSince } from "./assistant-turn.ts";

/** Such as "Added 2 steps and 1 parameter; changed 1 step". */
export function turnSummary(start: HistorySnapshot, now: HistorySnapshot, steps: number): string {
  const { assembly } = now.assemblyDocument;
  const { assembly: startAssembly } = start.assemblyDocument;
  const added = wordCounts([
    [addedSince(now.features, start.features).length, "step"],
    [addedSince(now.parameters, start.parameters).length, "parameter"],
    [addedSince(now.checks, start.checks).length, "check"],
    [addedSince(assembly.components, startAssembly.components).length, "component"],
    [addedSince(assembly.joints, startAssembly.joints).length, "joint"],
  ]);
  // Swapping the arguments finds what the start had and the present lacks. The list has one entry
  // at most, which is why `removed[0]` is enough below.
  const removed = wordCounts([[addedSince(start.features, now.features).length, "step"]]);
  const changed = wordCounts([[changedSince(now.features, start.features).length, "step"]]);
  const parts = [
    added.length > 0 && `added ${joinWithAnd(added)}`,
    removed.length > 0 && `removed ${removed[0]}`,
    changed.length > 0 && `changed ${changed[0]}`,
  ].filter((part) => part !== false);
  // Reached when, for example, just a parameter's value changed. At least one change is named,
  // even if `steps` is 0.
  const text = parts.length > 0 ? parts.join("; ") : `${countText(Math.max(1, steps), "change")} to existing steps`;
  return text.charAt(0).toUpperCase() + text.slice(1);
}

const wordCounts = (counts: readonly Count[]): readonly string[] =>
  counts.filter(([count]) => count > 0).map((count) => countText(...count));
