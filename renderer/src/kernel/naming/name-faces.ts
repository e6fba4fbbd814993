/*
 * Gives each face of a result a key and aliases taken from the faces it comes from. The candidate
 * names of a face are gathered from history or from its place, the one first in key order becomes
 * the key and the rest become aliases. Faces left without a name get the fallback, and only at the
 * end do counters separate equal keys.
 */
import { disambiguateKeys, keyOrder, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { FaceOrigin } from "#kernel/topology/face-history.ts";
import type { FaceGeometry, FaceName, FaceRecord } from "#kernel/topology/face-record.ts";

import { FacesByPlace } from "./faces-by-place.ts";

/**
 * Gets the index of the nameless face and the names found so far, with null for those still
 * without one.
 */
type Fallback = (face: number, names: readonly (FaceName | null)[]) => string;

/** Names each face after what it was before the operation; only then do the fallback and the counters come. */
export function nameFacesFromHistory(
  faces: readonly FaceGeometry[],
  sources: readonly FaceRecord[],
  origins: readonly FaceOrigin[],
  featureOrder: FeatureOrder,
  fallback: Fallback,
  candidates: readonly FaceRecord[] = sources,
): readonly FaceName[] {
  // Origins hold indexes into the sources, so candidates serve the search by place alone and may
  // differ from them, say in the side they show.
  const places = new FacesByPlace(candidates);
  const keysOf = (face: FaceGeometry, origin: FaceOrigin | undefined): Iterable<string> => {
    // An unchanged source face outranks modified ones; a negative index means that there is none.
    const inherited = origin && (origin.identical >= 0 ? [origin.identical] : [...origin.modified]);
    if (inherited?.length) return inheritedKeys(inherited.flatMap((source) => sources[source] ?? []));
    // Generated names come next, and the place is the last resort.
    return origin?.generated.size ? origin.generated : inheritedKeys(places.matching(face));
  };
  const names = faces.map((face, index) => firstKeyWins(keysOf(face, origins[index]), featureOrder));
  return complete(names, faces, fallback);
}

/** Names the faces after those sources that lie where they lie: for operations that tell nothing of their faces. */
export function nameFacesByIdentity(
  faces: readonly FaceGeometry[],
  sources: readonly FaceRecord[],
  featureOrder: FeatureOrder,
  fallback: Fallback,
): readonly FaceName[] {
  const places = new FacesByPlace(sources);
  const names = faces.map((face) => firstKeyWins(inheritedKeys(places.matching(face)), featureOrder));
  return complete(names, faces, fallback);
}

/**
 * Counters are dropped because they belong to the old body: a:top#1 and a:top#2 merged into one
 * face give just a:top.
 */
const inheritedKeys = (sources: readonly FaceName[]): ReadonlySet<string> =>
  new Set(sources.flatMap(({ key, aliases }) => [key, ...aliases].map(stripDuplicateSuffix)));

function firstKeyWins(keys: Iterable<string>, featureOrder: FeatureOrder): FaceName | null {
  const [key, ...aliases] = [...keys].toSorted((a, b) => keyOrder(a, b, featureOrder));
  return key === undefined ? null : { key, aliases };
}

function complete(
  names: readonly (FaceName | null)[],
  faces: readonly FaceGeometry[],
  fallback: Fallback,
): readonly FaceName[] {
  // The fallback sees the names as they were before any fallback, so the order of the faces does
  // not matter to it.
  const named = names.map((name, face) => name ?? { key: fallback(face, names), aliases: [] });
  return numberFaceNames(named, faces);
}

/** Tells faces of one body apart that would bear the same key. */
export const numberFaceNames = <Name extends FaceName>(
  names: readonly Name[],
  faces: readonly FaceGeometry[],
): readonly Name[] =>
  disambiguateKeys(
    names,
    faces.map(({ centroid }) => centroid),
    "#",
  );

/**
 * Replaces keys and aliases that the faces may still bear from their sources.
 */
export const withKeys = (faces: readonly FaceGeometry[], names: readonly FaceName[]): readonly FaceRecord[] =>
  faces.map((face, index) => {
    const { key, aliases } = names[index] ?? { key: "", aliases: [] };
    return { ...face, key, aliases };
  });
