import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import type { FaceName } from "../naming/face-record.ts";

const known = new WeakMap<readonly FaceName[], ReadonlyMap<string, readonly number[]>>();
const NONE: readonly number[] = [];

/**
 * The faces that bear the key or once bore it, whatever their counters. A fillet looks up hundreds of keys on one body,
 * so they are sorted out once for each list of faces.
 */
export function facesWithKey(faces: readonly FaceName[], key: string): readonly number[] {
  let byKey = known.get(faces);
  if (!byKey) known.set(faces, (byKey = sortByKey(faces)));
  return byKey.get(stripDuplicateSuffix(key)) ?? NONE;
}

function sortByKey(faces: readonly FaceName[]): ReadonlyMap<string, readonly number[]> {
  const byKey = new Map<string, number[]>();
  for (const [index, { key, aliases }] of faces.entries()) {
    for (const name of new Set([key, ...aliases].map(stripDuplicateSuffix))) addToList(byKey, name, index);
  }
  return byKey;
}
