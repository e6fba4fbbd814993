import type { FeatureRecord } from "../document/project-document.ts";
import { copyNumber } from "../feature-kinds/modeling/copies/copy-numbers.ts";
import { bodyIdsOf } from "../feature-kinds/modeling/listed-items.ts";
import { isSplit, type SplitFeature } from "../feature-kinds/modeling/split.ts";
import { stripDuplicateSuffix } from "../references/topology-keys.ts";
import { entityMap } from "../sketch/sketch.ts";

import { isReference } from "./entries.ts";
import type { EditedSketch } from "./pairs/paired-sketches.ts";
import { partOfEdge, partsByNumber, withParts, type NumberedParts, type StepParts } from "./part-names.ts";
import type { BodyOrigin } from "./recounts/recounted-bodies.ts";

const NONE: ReadonlySet<string> = new Set();

// What stands behind the numbers in the faces of a step on one of these sketches, of a split, and of a step that rounds or
// bevels edges; undefined for all others.

export function partsOfSketch(
  previous: FeatureRecord,
  step: FeatureRecord,
  sketches: readonly EditedSketch[],
): NumberedParts | undefined {
  for (const sketch of sketches.toReversed()) {
    const [former, present] = [partsByNumber(previous, sketch.former), partsByNumber(step, sketch.present)];
    if (!former || !present) continue;
    const left = entityMap(sketch.present);
    const gone = new Set(sketch.former.entities.flatMap(({ id }) => (left.has(id) ? [] : id)));
    return { sketchId: sketch.present.id, former, present, gone };
  }
  return undefined;
}

export function partsOfSplit(
  previous: FeatureRecord,
  step: FeatureRecord,
  originOf: (bodyId: string) => BodyOrigin,
): NumberedParts | undefined {
  if (!isSplit(previous) || !isSplit(step)) return undefined;
  const [former, present] = [cutsByNumber(previous, originOf), cutsByNumber(step, originOf)];
  return { isCutting: true, former, present, gone: NONE };
}

export function partsOfEdges(
  previous: FeatureRecord,
  step: FeatureRecord,
  steps: StepParts,
): NumberedParts | undefined {
  const former = edgesByNumber(previous, steps, "former");
  return former && { former, present: edgesByNumber(step, steps, "present") ?? former, gone: NONE };
}

/** It has one number for each body that it cuts. */
const cutsByNumber = (split: SplitFeature, originOf: (bodyId: string) => BodyOrigin): ReadonlyMap<string, string> =>
  new Map(
    bodyIdsOf(split).map((id, place) => {
      const { source: key, copies } = originOf(id);
      return [String(copyNumber(split, id, place)), partOfEdge({ key, copies })];
    }),
  );

function edgesByNumber(
  { edges }: FeatureRecord,
  steps: StepParts,
  time: "former" | "present",
): ReadonlyMap<string, string> | undefined {
  if (!Array.isArray(edges)) return undefined;
  const there = edges.filter(isReference).filter(({ signature }) => signature.awaited === undefined);
  const alike = new Map<string, number>();
  return new Map(
    there.map(({ key, signature: { copies } }, number) => {
      const faces = withParts(key, steps, time).split("|").map(stripDuplicateSuffix);
      const name = faces.toSorted().join("|");
      const counter = (alike.get(name) ?? 0) + 1;
      alike.set(name, counter);
      // Both corners of a notch have the same name, but for the pieces of the rim, which are others beside each notch.
      const counted = counter > 1 ? faces.map((face) => `${face}#${counter}`) : faces;
      return [String(number), partOfEdge({ key: counted.join("|"), copies })];
    }),
  );
}
