/*
 * Finds the bodies that would fuse or stick when printed together. Bounding boxes narrow the pairs
 * down first, the grouping then drops pairs that are printed apart, and only the rest go to the
 * kernel for an exact measurement within a time budget. Measured pairs become findings sorted by
 * urgency, and notes at the end tell how many pairs were skipped or printed separately.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { closeBoxPairs } from "#foundation/geometry/close-box-pairs.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { clearanceInTurns } from "#kernel/client/clearance-in-turns.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { ClearancePair } from "#kernel/protocol/measuring.ts";

import { numberText, type PrintFinding } from "../analysis/print-finding.ts";

import type { PrintGrouping } from "./print-grouping.ts";

const CLEARANCE_BUDGET_MS = 10_000;

type BodyBox = Pick<ResultBody, "id" | "name" | "min" | "max">;

/**
 * The first of `bodies` also lends its id and name to the notes, which concern no single body.
 * `cancelled` is asked once more after measuring, to word the reason for skipped pairs.
 */
export interface ClearancePass {
  readonly kernel: Pick<KernelClient, "measureClearance">;
  /** The steps that make the bodies. */
  readonly features: readonly FeatureRecord[];
  readonly bodies: readonly BodyBox[];
  readonly minClearanceMm: number;
  readonly grouping: PrintGrouping;
  readonly budgetMs?: number;
  readonly onProgress?: (measured: number, total: number) => void;
  readonly cancelled?: () => boolean;
}

/** Overlaps and narrow gaps between bodies that print together, and notes on the pairs that were left out. */
export async function clearanceFindings(pass: ClearancePass): Promise<readonly PrintFinding[]> {
  const { kernel, features, bodies, minClearanceMm, grouping, budgetMs = CLEARANCE_BUDGET_MS } = pass;
  // Two bodies are never closer than their boxes, so no narrow gap is lost here. The extra 1e-6
  // keeps pairs that rounding puts just beyond the limit; `pairFinding` makes the exact decision.
  const close = closeBoxPairs(bodies, minClearanceMm + 1e-6);
  // Null alone means printed apart; an empty note still counts as together.
  const candidates = close.filter(({ a, b }) => grouping.togetherNote(a, b) !== null);
  const { onProgress, cancelled } = pass;
  const turns = { budgetMs, onProgress, cancelled };
  const { pairs: measured, skipped } = await clearanceInTurns(kernel, features, candidates, turns);
  // Overlaps come first, then gaps. Within each, the smaller value leads, so a gap of 0.1 mm
  // precedes one of 0.2, and an overlap of unknown volume counts as 0.
  const findings = measured
    .flatMap((pair) => pairFinding(pair, pass) ?? [])
    .toSorted((a, b) => Number(b.kind === "overlap") - Number(a.kind === "overlap") || (a.value ?? 0) - (b.value ?? 0));

  // A count of 0 adds no note. Notes are pushed after sorting, which keeps them last.
  const note = (kind: "clearanceSkipped" | "clearanceAssembly", value: number, message: string): void => {
    const { id: bodyId = "", name: bodyName = "" } = bodies[0] ?? {};
    if (value > 0)
      findings.push({ id: `${kind}:all`, kind, severity: "info", bodyId, bodyName, faceKeys: [], value, message });
  };
  const apart = close.length - candidates.length;
  const reason = cancelled?.() ? "cancelled" : "time budget";
  note(
    "clearanceSkipped",
    skipped.length,
    `Clearance not checked for ${skipped.length} of ${candidates.length} close body pairs (${reason}).`,
  );
  note("clearanceAssembly", apart, assemblyMessage(apart, grouping));
  return findings;
}

function pairFinding(pair: ClearancePair, { bodies, minClearanceMm, grouping }: ClearancePass): PrintFinding | null {
  const { relation, distance, overlapVolume, pointA, pointB } = pair;
  // Sorting the two ids gives a pair the same finding id whichever way round the kernel returns
  // it. Ignored findings are matched by id, so they would come back if it changed.
  const [a, b] = pair.a < pair.b ? [pair.a, pair.b] : [pair.b, pair.a];
  const nameOf = (bodyId: string): string => bodies.find(({ id }) => id === bodyId)?.name ?? bodyId;
  const about = { bodyId: a, bodyName: nameOf(a), otherBodyId: b, otherBodyName: nameOf(b), faceKeys: [] };
  const note = grouping.togetherNote(a, b) ?? "";

  // An unknown volume is left out of both the message and `value`, so it can't be read as 0.
  if (relation === "overlap") {
    const volume = overlapVolume === null ? "" : ` (${numberText(overlapVolume)} mm³)`;
    return {
      id: `overlap:${a}|${b}`,
      kind: "overlap",
      severity: "error",
      ...about,
      ...(overlapVolume !== null && { value: overlapVolume }),
      point: pair.overlapCenter ?? pointA,
      message: `${nameOf(a)} and ${nameOf(b)} overlap${volume}: printed together they fuse.${note}`,
    };
  }
  // The tolerance lets a gap of 0.2999999995 pass as 0.3. With a minimum of 0 even touching bodies
  // give no finding, while overlaps were already reported above.
  if (distance >= minClearanceMm - 1e-9) return null;
  const minimum = `${numberText(minClearanceMm)} mm`;
  // The segment runs from `bodyId` to `otherBodyId`, so its ends are swapped whenever the ids
  // were.
  return {
    id: `clearance:${a}|${b}`,
    kind: "clearance",
    severity: "warning",
    ...about,
    value: distance,
    segment: a === pair.a ? [pointA, pointB] : [pointB, pointA],
    message:
      relation === "contact"
        ? `${nameOf(a)} and ${nameOf(b)} touch (clearance 0 < ${minimum}).${note}`
        : `Clearance ${nameOf(a)} ↔ ${nameOf(b)} ${numberText(distance, 3)} mm < ${minimum}.${note}`,
  };
}

function assemblyMessage(pairs: number, { separateParts, inPlaceParts }: PrintGrouping): string {
  const separate = countText(separateParts, "part prints on its own", "parts print on their own");
  const inPlace = inPlaceParts > 0 ? `, ${inPlaceParts} in place` : "";
  return `Assembly: ${countText(pairs, "close pair")} of parts printed separately not checked — ${separate} (components, instance copies)${inPlace}. Bodies inside one component are checked; mark components "Print in Place" to check them together.`;
}
