import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { mapMembers } from "#foundation/basics/values/map-members.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { RigidTransform } from "#foundation/geometry/placement.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import type { RankedPieces } from "../feature-kinds/modeling/pieces/known-pieces.ts";

import type { EdgeRef, FaceRef, FaceSignature } from "./face-and-edge-refs.ts";
import { withPresentHold, type HeldParts } from "./part-hold.ts";
import type { CopySeats, SeatedCopy, SeatedPart } from "./part-seat.ts";
import type { NamedSides } from "./side-names.ts";

/** A face or edge that a step refers to, as the step recorded it and as it would record it now. */
interface MovedFaceOrEdge {
  readonly recorded: FaceRef | EdgeRef;
  readonly now: FaceRef | EdgeRef;
}

/** A face that a step has drawn on, and where the drawing is if it has gone along with it. */
interface DrawnFace extends Pick<FaceSignature, "reach" | "frame"> {
  readonly drawnOn: FaceRef;
}

/** A body that a step has moved as a whole. That depends on the model, so the step's record alone doesn't tell it. */
export interface MovedBody {
  readonly movedBodyId: string;
  readonly placement: RigidTransform;
}

/** What a step would record otherwise now, and what it has moved. */
export type MovedReference =
  | MovedFaceOrEdge
  | DrawnFace
  | SeatedPart
  | SeatedCopy
  | HeldParts
  | MovedBody
  | NamedSides
  | RankedPieces;

/** It holds also once the step's references are up to date. */
export const isMovedBody = (reference: MovedReference): reference is MovedBody => "movedBodyId" in reference;

/** By step id. */
export type MovedReferences = Readonly<Record<string, readonly MovedReference[]>>;

/**
 * While a step is suppressed or fails, those that refer to its faces, or to faces beside them, may find others in their
 * place. These don't count: once the step is back, they are to find the right ones again.
 */
export function withoutStandIns(
  moved: ReadonlyMap<string, readonly MovedReference[]>,
  absent: ReadonlySet<string>,
): MovedReferences {
  const isLasting = (reference: MovedReference): boolean => {
    if (isMovedBody(reference) || "sideNames" in reference || "knownPieces" in reference) return true;
    if ("copyId" in reference) return !reference.former || !isMadeByAny(reference.former, absent);
    const { key, signature } = recordedFaceOf(reference);
    return ![key, ...(signature.neighbours ?? [])].some((each) => isMadeByAny({ key: each }, absent));
  };
  return Object.fromEntries([...moved].map(([id, references]) => [id, references.filter(isLasting)]));
}

function recordedFaceOf(reference: MovedFaceOrEdge | DrawnFace | SeatedPart | HeldParts): FaceRef | EdgeRef {
  if ("drawnOn" in reference) return reference.drawnOn;
  if ("recordedHold" in reference) return reference.recordedHold.face;
  return "seat" in reference ? (reference.former ?? reference.seat.face) : reference.recorded;
}

export const isMadeByAny = ({ key }: Pick<FaceRef, "key">, steps: ReadonlySet<string>): boolean =>
  key.split(/[|:]/u).some((part) => steps.has(part));

/** Changes the first step that differs from the former steps, and all behind it. */
export function mapFromEdit(
  edited: readonly FeatureRecord[],
  former: readonly FeatureRecord[],
  change: (step: FeatureRecord) => FeatureRecord,
): readonly FeatureRecord[] {
  const first = edited.findIndex((step, index) => !isSameButForName(step, former[index]));
  return first < 0 ? edited : mapChanged(edited, (step, index) => (index < first ? step : change(step)));
}

const isSameButForName = (a: FeatureRecord, b: FeatureRecord | undefined): boolean =>
  a === b ||
  (b !== undefined &&
    Object.keys(a).length === Object.keys(b).length &&
    Object.keys(a).every((field) => field === "name" || a[field] === b[field]));

/** For steps that only had to follow the edits of others, the step as it was written. */
const written = new WeakMap<FeatureRecord, FeatureRecord>();

/** Whether nobody has edited the step from one record to the other. */
export const isSameStep = (a: FeatureRecord, b: FeatureRecord): boolean =>
  (written.get(a) ?? a) === (written.get(b) ?? b);

/** While a value is dragged, the same steps come again and again, and the kernel knows a step by its record. */
const followed = new WeakMap<
  FeatureRecord,
  { readonly moved: readonly MovedReference[]; readonly step: FeatureRecord }
>();

/** The very step where nothing has moved. */
export function withPresentReferences(step: FeatureRecord, moved?: readonly MovedReference[]): FeatureRecord {
  if (!moved) return step;
  const known = followed.get(step);
  if (known?.moved === moved) return known.step;
  const sides = step["sideNames"] === undefined && moved.find((reference) => "sideNames" in reference);
  const named = sides ? { ...step, sideNames: sides.sideNames } : step;
  const pieces = moved.find((reference) => "knownPieces" in reference);
  const ranked = pieces ? { ...named, knownPieces: pieces.knownPieces } : named;
  const seated = withPresentCopySeats(withPresentPlace(ranked, moved), moved);
  const present = mapMembers(seated, (value) => follow(value, moved));
  followed.set(step, { moved, step: present });
  if (present !== step) countAsWritten(present, step);
  return present;
}

/** The step has only followed the edits of others. */
export const countAsWritten = (present: FeatureRecord, step: FeatureRecord): void =>
  void written.set(present, written.get(step) ?? step);

/** With the place to which its hole or post has taken the part, unless this very edit has put it elsewhere. */
export function withPresentSeat(step: FeatureRecord, moved: readonly MovedReference[] = []): FeatureRecord {
  const seated = moved.find((reference) => "seat" in reference);
  if (!seated || !sameContent([step["center"], step["seat"]], [seated.recordedCenter, seated.recordedSeat]))
    return step;
  return { ...step, center: seated.seat.center, seat: seated.seat };
}

/** Likewise, and with the place to which imported parts have gone along. */
export const withPresentPlace = (step: FeatureRecord, moved?: readonly MovedReference[]): FeatureRecord =>
  withPresentHold(withPresentSeat(step, moved), moved);

/** Likewise for the copies of parts that the step makes. */
export function withPresentCopySeats<Step extends FeatureRecord & { readonly copySeats?: CopySeats }>(
  step: Step,
  moved: readonly MovedReference[] = [],
): Step {
  const seats = moved.flatMap((reference) =>
    "copyId" in reference ? [[reference.copyId, reference.copySeat] as const] : [],
  );
  return seats.length > 0 ? { ...step, copySeats: { ...step.copySeats, ...Object.fromEntries(seats) } } : step;
}

function follow(value: unknown, moved: readonly MovedReference[]): unknown {
  if (Array.isArray(value)) return mapChanged<unknown>(value, (item) => follow(item, moved));
  if (!isRecord(value)) return value;
  const { bodyId, key, signature } = value;
  if (signature === undefined) return mapMembers(value, (member) => follow(member, moved));
  const isIt = (recorded: FaceRef | EdgeRef): boolean =>
    recorded.key === key && recorded.bodyId === bodyId && sameContent(recorded.signature, signature);
  const found = moved.find((reference) => "now" in reference && isIt(reference.recorded));
  const present = found && "now" in found ? found.now : value;
  const drawn = moved.find((reference) => "drawnOn" in reference && isIt(reference.drawnOn));
  if (!drawn || !("drawnOn" in drawn) || !isRecord(present["signature"])) return present;
  const { drawnOn: _recorded, ...place } = drawn;
  return { ...present, signature: { ...present["signature"], ...place } };
}
