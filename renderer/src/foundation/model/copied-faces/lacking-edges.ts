import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import { featureKindLabel } from "../document/feature-kinds.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import { stripDuplicateSuffix } from "../references/topology-keys.ts";

import { isReference } from "./entries.ts";
import type { RecountedBodies } from "./recounts/recounted-bodies.ts";

type Ids = readonly string[];

/** The step's label for each new copy on which it has no edge, though it has one on the original and all former copies. */
export function lackingEdges(
  { kind, edges }: FeatureRecord,
  bodies: readonly RecountedBodies[],
  pairs: readonly RecountedBodies[],
): readonly string[] {
  if (!Array.isArray(edges)) return [];
  const alike = groupBy(edges.filter(isReference), ({ bodyId, key }) =>
    [bodyId, ...key.split("|").map(stripDuplicateSuffix).toSorted()].join(" "),
  );
  return [...alike.values()].flatMap((group) => {
    const copied = group.flatMap(({ signature: { copies } }) => (copies ? [copies] : []));
    const isOn = (ids: Ids): boolean => copied.some((copies) => includesAll(copies, ids));
    // What such a copy lacks is the other body, and the edge comes with that.
    if (pairs.some(({ former }) => former.every(isOn))) return [];
    return bodies.flatMap(({ source, former, present }) => {
      const isOnOriginal = copied.some(
        (copies) => includesAll(copies, source) && !former.some((ids) => includesAll(copies, ids)),
      );
      if (!isOnOriginal || !former.every(isOn)) return [];
      return present.filter((ids) => !isOn(ids)).map(() => featureKindLabel(kind));
    });
  });
}

const includesAll = (copies: Ids, ids: Ids): boolean => ids.every((id) => copies.includes(id));
