import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isBoolean, isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { isRigidTransform, type RigidTransform } from "#foundation/geometry/placement.ts";

import { isFaceReach, type FaceReach } from "./face-reach.ts";

export const SURFACE_KINDS = ["plane", "cylinder", "cone", "sphere", "torus", "other"] as const;
export type SurfaceKind = (typeof SURFACE_KINDS)[number];

export const EDGE_CURVE_KINDS = ["line", "circle", "ellipse", "other"] as const;
export type EdgeCurveKind = (typeof EDGE_CURVE_KINDS)[number];

/** The keys, without counters, of the faces beside one that shares its own key with others. */
type Neighbours = readonly string[];

/** What a reference knows of patterns, which make copies of the face or edge. */
interface OfCopies {
  /** The copied bodies that it came with, where others share its key. */
  readonly copies?: readonly string[];
  /** Set while there are too few copies to have it: by what it is to be found again once it is back. */
  readonly awaited?: string;
  /** It came with a further copy, which may lack it. */
  readonly copied?: boolean;
}

interface OfPieces {
  /** The face or edge was in so many, and the step has a reference to each. */
  readonly pieces?: number;
}

/** What a face looked like when it was referred to; finds it again when its key is gone. */
export interface FaceSignature extends OfCopies, OfPieces {
  readonly surface: SurfaceKind;
  /** Only planes have one. */
  readonly normal: Vec3 | null;
  readonly centroid: Vec3;
  readonly area: number;
  readonly adjacentFaces: number;
  readonly neighbours?: Neighbours;
  /** What it is also called, being flush with faces of other steps; it may part from them. */
  readonly flush?: readonly string[];
  /** Where it was clicked while it was flush: that tells which of them was meant. */
  readonly clicked?: Vec3;
  /** Of what was drawn on it, where it has tilted since and its plane has others. */
  readonly axes?: { readonly u: Vec3; readonly v: Vec3 };
  /** Of a plane: how steps had moved the whole body by then, and its original if it is a copy. */
  readonly motion?: RigidTransform;
  /** Of what was drawn on it, once that has gone along with the body or the face. */
  readonly frame?: { readonly origin: Vec3; readonly u: Vec3; readonly v: Vec3 };
  /** Of a face that was drawn on, along the axes of the drawing. */
  readonly reach?: FaceReach;
}

export interface FaceRef {
  readonly bodyId: string;
  /** The kernel's name of the face; opaque text outside the kernel. */
  readonly key: string;
  readonly signature: FaceSignature;
}

export interface EdgeSignature extends OfCopies, OfPieces {
  readonly curve: EdgeCurveKind;
  readonly midpoint: Vec3;
  readonly length: number;
  /** Only lines have one. */
  readonly direction: Vec3 | null;
  readonly neighbours?: Neighbours;
  /**
   * The key, without its counter, of the face that a walk round one of its faces comes to behind it, where another edge
   * has the same neighbours.
   */
  readonly ahead?: string;
  /**
   * Its key once its faces part: one of them is flush with a face of another step, and bears that one's name while they
   * are one.
   */
  readonly parted?: string;
}

export interface EdgeRef {
  readonly bodyId: string;
  readonly key: string;
  readonly signature: EdgeSignature;
}

type Fail = (path: string, message: string) => never;

const surfaceKinds: ReadonlySet<unknown> = new Set(SURFACE_KINDS);
const edgeCurveKinds: ReadonlySet<unknown> = new Set(EDGE_CURVE_KINDS);

export function validateFaceRef(value: unknown, path: string, fail: Fail): FaceRef {
  checkFaceRef(value, path, fail);
  return value;
}

export function validateEdgeRef(value: unknown, path: string, fail: Fail): EdgeRef {
  checkEdgeRef(value, path, fail);
  return value;
}

// Files hold references by the thousand, so texts of deeper paths are only put together for a refusal.

function checkFaceRef(value: unknown, path: string, fail: Fail): asserts value is FaceRef {
  const signature = signatureOf(value, path, fail);
  if (!surfaceKinds.has(signature.surface)) fail(`${path}.signature.surface`, "unknown surface kind");
  if (!isVec3OrNull(signature.normal)) fail(`${path}.signature.normal`, "expected a Vec3 or null");
  if (!isVec3(signature.centroid)) fail(`${path}.signature.centroid`, "expected a Vec3");
  if (!isFiniteNumber(signature.area)) fail(`${path}.signature.area`, "expected a number");
  if (!isFiniteNumber(signature.adjacentFaces)) fail(`${path}.signature.adjacentFaces`, "expected a number");
  checkSurroundings(signature, path, fail);
  const { axes, clicked, motion, frame, reach } = signature;
  if (clicked !== undefined && !isVec3(clicked)) fail(`${path}.signature.clicked`, "expected a Vec3");
  if (motion !== undefined && !isRigidTransform(motion)) fail(`${path}.signature.motion`, "expected {m, t}");
  if (axes !== undefined) checkVectors(axes, ["u", "v"], `${path}.signature.axes`, fail);
  if (frame !== undefined) checkVectors(frame, ["origin", "u", "v"], `${path}.signature.frame`, fail);
  if (reach !== undefined && !isFaceReach(reach)) fail(`${path}.signature.reach`, "expected {u, v} in spans");
}

function checkVectors(value: unknown, names: readonly string[], path: string, fail: Fail): void {
  if (!isRecord(value)) fail(path, "expected an object");
  for (const name of names) if (!isVec3(value[name])) fail(`${path}.${name}`, "expected a Vec3");
}

function checkEdgeRef(value: unknown, path: string, fail: Fail): asserts value is EdgeRef {
  const signature = signatureOf(value, path, fail);
  if (!edgeCurveKinds.has(signature.curve)) fail(`${path}.signature.curve`, "unknown curve kind");
  if (!isVec3(signature.midpoint)) fail(`${path}.signature.midpoint`, "expected a Vec3");
  if (!isFiniteNumber(signature.length)) fail(`${path}.signature.length`, "expected a number");
  if (!isVec3OrNull(signature.direction)) fail(`${path}.signature.direction`, "expected a Vec3 or null");
  const { ahead, parted } = signature;
  if (ahead !== undefined && !isString(ahead)) fail(`${path}.signature.ahead`, "expected a string");
  if (parted !== undefined && !isString(parted)) fail(`${path}.signature.parted`, "expected a string");
  checkSurroundings(signature, path, fail);
}

function checkSurroundings(signature: Readonly<Record<string, unknown>>, path: string, fail: Fail): void {
  for (const name of ["neighbours", "copies", "flush"]) {
    const list = signature[name];
    if (list === undefined || (Array.isArray(list) && list.every(isString))) continue;
    fail(`${path}.signature.${name}`, "expected a list of strings");
  }
  const { awaited, copied, pieces } = signature;
  if (awaited !== undefined && !isString(awaited)) fail(`${path}.signature.awaited`, "expected a string");
  if (copied !== undefined && !isBoolean(copied)) fail(`${path}.signature.copied`, "expected a boolean");
  if (pieces !== undefined && !isFiniteNumber(pieces)) fail(`${path}.signature.pieces`, "expected a number");
}

/** Checks what both references share. */
function signatureOf(value: unknown, path: string, fail: Fail): Readonly<Record<string, unknown>> {
  if (!isRecord(value)) fail(path, "expected an object");
  if (!isString(value.bodyId)) fail(`${path}.bodyId`, "expected a string");
  if (!isString(value.key)) fail(`${path}.key`, "expected a string");
  const { signature } = value;
  if (!isRecord(signature)) fail(`${path}.signature`, "expected an object");
  return signature;
}

const isVec3OrNull = (value: unknown): value is Vec3 | null => value === null || isVec3(value);

export const isPlanarFaceRef = ({ signature }: FaceRef): boolean =>
  signature.surface === "plane" && signature.normal !== null;

/** The same face or the same edge, whatever their signatures say. */
export const isSameRef = <Ref extends Pick<FaceRef | EdgeRef, "bodyId" | "key">>(a: Ref, b: Ref): boolean =>
  a.bodyId === b.bodyId && a.key === b.key;

/** Such an edge can serve as an axis. */
export const isStraightOrRound = ({ curve }: Pick<EdgeSignature, "curve">): boolean =>
  curve === "line" || curve === "circle";
