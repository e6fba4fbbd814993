import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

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

/**
 * The faces that a reference means: with its key, or else those along the same curve of the sketch. That is on the edge
 * of another region since the old one was divided, or in pieces since a notch was cut into it.
 */
export function facesMeantBy(faces: readonly FaceName[], key: string): readonly number[] {
  const exact = facesWithKey(faces, key);
  return exact.length > 0 ? exact : facesWithKey(faces, alongCurve(stripDuplicateSuffix(key)));
}

/** Those along all pieces of the same curve of the region, where the key names one piece; else those that it means. */
export function facesInPieces(faces: readonly FaceName[], key: string): readonly number[] {
  const pieces = facesWithKey(faces, ofAllPieces(stripDuplicateSuffix(key)));
  return pieces.length > 0 ? pieces : facesMeantBy(faces, key);
}

/** No face has such a key. */
const ofAllPieces = (key: string): string => key.replace(/(:side:\d+:\D.*?)(?:~\d+)?$/u, "$1~");

/** Without the numbers of the region and the piece, as no face's key is. Sides that are only numbered have no curve. */
const alongCurve = (key: string): string => key.replace(/:side:\d+:(\D.*?)(?:~\d+)?$/u, ":side::$1");

function sortByKey(faces: readonly FaceName[]): ReadonlyMap<string, readonly number[]> {
  const byKey = new Map<string, number[]>();
  for (const [index, { key, aliases }] of faces.entries()) {
    const names = [key, ...aliases].map(stripDuplicateSuffix);
    for (const name of new Set([...names, ...names.map(alongCurve), ...names.map(ofAllPieces)]))
      addToList(byKey, name, index);
  }
  return byKey;
}

/** Whether the face bears the key only since another one merged with its own. */
export function hasMerged(face: FaceName | undefined, key: string): boolean {
  const name = stripDuplicateSuffix(key);
  return (
    face !== undefined &&
    stripDuplicateSuffix(face.key) !== name &&
    face.aliases.map(stripDuplicateSuffix).includes(name)
  );
}
