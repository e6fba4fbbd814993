import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";

// A face's key tells which step made the face and in which role: "step:role:more", with "#1", "#2" appended where
// several faces of one body would bear the same. An edge's key joins the keys of its two faces by "|", with "~1", "~2"
// appended where two faces meet in several edges. Project files hold these keys.

/** Orders texts by their characters alone, whatever the user's language. */
export function compareText(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

/** The face key without its counter: what a face is compared and followed by. */
export const stripDuplicateSuffix = (faceKey: string): string => withoutCounter(faceKey, "#");

export const stripEdgeSuffix = (edgeKey: string): string => withoutCounter(edgeKey, "~");

function withoutCounter(key: string, separator: "#" | "~"): string {
  const at = key.lastIndexOf(separator);
  return at >= 0 && /^\d+$/u.test(key.slice(at + 1)) ? key.slice(0, at) : key;
}

export type EdgeFaceKeys = readonly [first: string, second: string];

/** The keys of the edge's two faces; null for a text that is no edge key. */
export function splitEdgeKey(edgeKey: string): EdgeFaceKeys | null {
  const key = stripEdgeSuffix(edgeKey);
  const at = key.indexOf("|");
  return at < 0 ? null : [key.slice(0, at), key.slice(at + 1)];
}

/** The same for all pieces of an edge between two faces, whatever their counters. */
export const edgeSide = (edgeKey: string): string =>
  splitEdgeKey(edgeKey)?.map(stripDuplicateSuffix).join("|") ?? edgeKey;

/**
 * The pairs of faces that the key may mean, to be tried in this order. There are two when it ends in "~" and a number:
 * that is the edge's own counter, or else the end of a face's key, which numbers the pieces of a sketch curve so.
 */
export function edgeKeyReadings(edgeKey: string): readonly EdgeFaceKeys[] {
  const counted = splitEdgeKey(edgeKey);
  if (!counted) return [];
  const [first, second] = counted;
  const whole = edgeKey.slice(first.length + 1);
  return whole === second ? [counted] : [[first, whole], counted];
}

/** The id of the step that made the face. */
export function creatingFeatureOf(faceKey: string): string {
  const end = faceKey.indexOf(":");
  return end < 0 ? faceKey : faceKey.slice(0, end);
}

/** Compares face keys: those of earlier steps first, those of unknown steps last. */
export function keyOrder(a: string, b: string, featureOrder: ReadonlyMap<string, number>): number {
  const first = featureOrder.get(creatingFeatureOf(a)) ?? Infinity;
  const second = featureOrder.get(creatingFeatureOf(b)) ?? Infinity;
  return first === second ? compareText(a, b) : first - second;
}

/** A sketch entity's id as part of a face key, where "|" would be taken for the border between two faces. */
export const entityIdInKey = (entityId: string): string => entityId.replaceAll("|", "%7C");

/**
 * Appends a counter to every key that occurs more than once. The counters follow the places, rounded so that noise in
 * the last digits does not reorder them, and not the order in the list, which changes from one rebuild to the next.
 */
export function disambiguateKeys<Name extends { readonly key: string }>(
  names: readonly Name[],
  places: readonly Vec3[],
  separator: "#" | "~",
): Name[] {
  const groups = new Map<string, number[]>();
  for (const [index, { key }] of names.entries()) addToList(groups, key, index);
  const numbered = [...names];
  for (const [key, group] of groups) {
    if (group.length < 2) continue;
    const ordered = group
      .map((index) => ({ index, at: (places[index] ?? [0, 0, 0]).map((value) => Math.round(value * 1e4)) }))
      .toSorted((a, b) => compareNumbers(a.at, b.at));
    for (const [position, { index }] of ordered.entries()) {
      const name = names[index];
      if (name) numbered[index] = { ...name, key: `${key}${separator}${position + 1}` };
    }
  }
  return numbered;
}

function compareNumbers(a: readonly number[], b: readonly number[]): number {
  for (const [axis, value] of a.entries()) {
    const difference = value - (b[axis] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}
