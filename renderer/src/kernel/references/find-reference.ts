import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { Warn } from "#kernel/model/kernel-context.ts";

import { positionTolerance } from "./position-tolerance.ts";

/** What a face or edge of a body is searched by, the body's faces or edges going by their numbers. */
export interface ReferenceSearch {
  readonly kind: "face" | "edge";
  readonly key: string;
  /** Those that the key may mean, whatever their counters. */
  readonly candidates: readonly number[];
  /** The candidates, and what lies along other pieces of the same sketch curve. */
  readonly allPieces?: () => readonly number[];
  /** The copied bodies that it came with. */
  readonly copiesOf?: (index: number) => readonly string[];
  readonly keyOf: (index: number) => string | undefined;
  /** The candidate with the neighbours that were recorded. */
  readonly byNeighbours: () => number | undefined;
  /** Their distance from the point at which the reference was recorded; asked only when the keys leave a doubt. */
  readonly distanceOf: (index: number) => number;
  /** Whether it has another kind of surface than what was recorded. */
  readonly isOfOtherKind?: (index: number) => boolean;
  /** Whether it is just what was recorded: the middle of a rim lies in its opening, where another piece may be nearer. */
  readonly isUnchanged?: (index: number) => boolean;
  /** How far its surroundings have moved from that point, and it with them. */
  readonly distanceMoved?: () => number;
  /** Whether this must be what the recorded one was a piece of, wherever it has moved since it became whole. */
  readonly isWhole: (index: number) => boolean;
  readonly diagonal: number;
  /** The one that looks as it was recorded. */
  readonly rebind: () => number | undefined;
}

export type Resolution =
  | {
      readonly ok: true;
      readonly index: number;
      /** Found by its geometry alone. */
      readonly rebound: boolean;
      /** Tells the user which of several candidates was taken. */
      readonly note?: string;
    }
  | { readonly ok: false; readonly message: string };

const WORDS = {
  face: { name: "Face", several: "was split into", plural: "faces", chosen: "the piece" },
  edge: { name: "Edge", several: "now matches", plural: "edges", chosen: "the one" },
} as const;

/**
 * By its key; where several bear it by its neighbours, its counter or its recorded position, in this order; and by its
 * geometry where none does.
 */
export function findReference({
  kind,
  key,
  candidates,
  keyOf,
  byNeighbours,
  distanceOf,
  isOfOtherKind = () => false,
  isUnchanged = () => false,
  distanceMoved = () => 0,
  isWhole,
  diagonal,
  rebind,
}: ReferenceSearch): Resolution {
  const amongNeighbours = candidates.length > 1 ? byNeighbours() : undefined;
  if (amongNeighbours !== undefined) return { ok: true, index: amongNeighbours, rebound: false };
  const exact = candidates.filter((index) => keyOf(index) === key);
  if (exact[0] !== undefined && exact.length === 1) {
    // Counters go by place: a flat face may have changed its own with a round one, and still be where it was.
    const swapped = isOfOtherKind(exact[0]) ? rebind() : undefined;
    const isSwapped = swapped !== undefined && candidates.includes(swapped);
    return { ok: true, index: isSwapped ? swapped : exact[0], rebound: isSwapped };
  }

  const [only] = candidates;
  if (candidates.length > 1) {
    const { name, several, plural, chosen } = WORDS[kind];
    const matches = `"${key}" ${several} ${candidates.length} ${plural}`;
    const [unchanged, twin] = candidates.filter(isUnchanged);
    const isClear = unchanged !== undefined && twin === undefined;
    const index = isClear ? unchanged : clearlyNearest(candidates, distanceOf, 1e-6 * Math.max(diagonal, 1));
    return index === undefined
      ? { ok: false, message: `Ambiguous reference: ${kind} ${matches} — re-select the ${kind}` }
      : {
          ok: true,
          index,
          rebound: false,
          note: `${name} ${matches}; ${chosen} at its recorded position keeps the reference`,
        };
  }
  // A counter in the key tells that there were several then, and any of them may be the one that is left: it has to be
  // where it was, or where its surroundings took it, but not to one side of that.
  const isInPlace = (index: number): boolean =>
    distanceOf(index) <= Math.hypot(distanceMoved(), positionTolerance(diagonal));
  if (only !== undefined && (!key.includes("#") || isInPlace(only) || isWhole(only))) {
    return { ok: true, index: only, rebound: false };
  }
  const index = rebind();
  if (index !== undefined) return { ok: true, index, rebound: true };
  return { ok: false, message: `Missing reference: ${kind} "${key}"` };
}

/** Nothing when the second nearest is hardly further away. */
function clearlyNearest(
  candidates: readonly number[],
  distanceOf: (index: number) => number,
  tolerance: number,
): number | undefined {
  const [nearest, second] = candidates
    .map((index) => ({ index, distance: distanceOf(index) }))
    .toSorted((a, b) => a.distance - b.distance);
  if (!nearest || !second) return nearest?.index;
  return second.distance > Math.max(tolerance, 2 * nearest.distance) ? nearest.index : undefined;
}

/** The number of the face or edge that was found; people are warned of a doubtful one, and a missing one fails the step. */
export function acceptResolution(
  resolution: Resolution,
  { kind, key }: Pick<ReferenceSearch, "kind" | "key">,
  { id: bodyId, name }: Pick<BodyRecord, "id" | "name">,
  warn: Warn,
  /** All that the step has lost, this one included. */
  lost: readonly string[] = [key],
): number {
  if (!resolution.ok) {
    const refs = kind === "edge" ? { bodyId, edgeKeys: lost } : { bodyId, faceKeys: lost };
    throw new FeatureError(`${resolution.message} on "${name}"`, refs);
  }
  if (resolution.rebound) warn(`${WORDS[kind].name} reference "${key}" was re-bound by geometry`);
  if (resolution.note !== undefined) warn(resolution.note);
  return resolution.index;
}
