import { mapChanged } from "#foundation/basics/values/map-changed.ts";

import { featureBodyId, type FeatureRecord } from "../../document/project-document.ts";
import type { EvaluationResult } from "../../evaluation/evaluation-result.ts";
import { withPresentCopySeats } from "../../references/follow-references.ts";

import { isFaceMotion, movedHost } from "./face-motions.ts";
import { hasSeatedCopies } from "./left-seats.ts";
import { PLACED_MAKER_KINDS } from "./maker-kinds.ts";
import type { GeneratorPlacement } from "./placement.ts";

type PlacedPart = FeatureRecord & GeneratorPlacement;

const PLACED = new Set(PLACED_MAKER_KINDS.map(({ kind }) => kind));

const isPlaced = (step: FeatureRecord): step is PlacedPart => PLACED.has(step.kind);

/**
 * New steps that move faces of a body know the library parts on it, which go along with these faces. Steps that there
 * were before keep what they know: their parts may have been put right by hand since.
 */
export function withPartsOnFaces(
  steps: readonly FeatureRecord[],
  { features, evaluation }: { readonly features: readonly FeatureRecord[]; readonly evaluation: EvaluationResult },
): readonly FeatureRecord[] {
  const former = new Set(features.map(({ id }) => id));
  return mapChanged(steps, (step, index) => {
    if (!isFaceMotion(step) || former.has(step.id)) return step;
    const bodyId = movedHost(step);
    const partIds = bodyId === undefined ? [] : partsOn(bodyId, steps.slice(0, index), evaluation);
    return partIds.length > 0 ? { ...step, partIds } : step;
  });
}

function partsOn(
  hostId: string,
  steps: readonly FeatureRecord[],
  { bodies, movedReferences = {} }: EvaluationResult,
): readonly string[] {
  const bodyIds = new Set(bodies.map(({ id }) => id));
  const found = new Set<string>();
  for (const step of steps) {
    if (isPlaced(step)) {
      const { plane } = step;
      // Or on a washer that stands there.
      const isThere = plane.kind === "face" && (plane.face.bodyId === hostId || found.has(plane.face.bodyId));
      if (isThere) found.add(featureBodyId(step.id));
    }
    const present = withPresentCopySeats(step, movedReferences[step.id]);
    for (const [copyId, { face }] of hasSeatedCopies(present) ? Object.entries(present.copySeats) : []) {
      if (!face || face.bodyId === hostId) found.add(copyId);
    }
  }
  return [...found].filter((id) => bodyIds.has(id));
}
