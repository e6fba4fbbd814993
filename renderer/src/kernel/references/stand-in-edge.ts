import {
  creatingFeatureOf,
  edgeKeyReadings,
  stripDuplicateSuffix,
} from "#foundation/model/references/topology-keys.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import { facesWithKey } from "./faces-by-key.ts";

/**
 * Whether an edge between these sides only lies where the recorded one was: a face of that one has moved on, and the edge
 * belongs to other steps. A step that is changed may number its faces anew, so any of its faces may be the one.
 */
export function isStandIn(
  sides: readonly FaceName[],
  faces: readonly FaceName[],
  recordedKey: string,
  isAtRecorded: (face: number) => boolean,
): boolean {
  const steps = new Set(sides.flatMap(({ key, aliases }) => [key, ...aliases].map(creatingFeatureOf)));
  return edgeKeyReadings(recordedKey)
    .flat()
    .filter((key) => stripDuplicateSuffix(key) === key && !steps.has(creatingFeatureOf(key)))
    .map((key) => facesWithKey(faces, key))
    .some((present) => present.length > 0 && !present.some(isAtRecorded));
}
