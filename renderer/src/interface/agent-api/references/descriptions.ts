/*
 * Turns evaluated faces, edges and bodies into the plain records that clients read, and stored
 * steps into the parameters that clients may send. Measures are rounded here to EXACT_DECIMALS,
 * while the display names round more coarsely for reading. Faces and edges point at each other by
 * key, so a client can walk from one to the other within a body.
 */
import { vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { EdgeSignature, FaceSignature } from "#foundation/model/references/face-and-edge-refs.ts";

import { edgeDisplayName, faceDisplayName } from "./readable-names.ts";
import { EXACT_DECIMALS, roundDecimals, roundVec } from "./rounding.ts";

/** What clients learn of a face; `bodyId` and `key` name it in any request. */
export interface FaceDescription extends FaceSignature {
  readonly bodyId: string;
  readonly key: string;
  /** Former keys that still name it. */
  readonly aliases: readonly string[];
  readonly name: string;
  readonly edgeKeys: readonly string[];
}

export interface EdgeDescription extends EdgeSignature {
  readonly bodyId: string;
  readonly key: string;
  readonly name: string;
  readonly radius: number | null;
  readonly faceKeys: readonly string[];
}

/**
 * Gives counts in place of the faces and edges themselves, which keeps a list of bodies short.
 */
export interface BodySummary {
  readonly id: string;
  readonly name: string;
  readonly color: string;
  readonly createdBy: string;
  readonly valid: boolean;
  readonly volume: number;
  readonly area: number;
  readonly bbox: { readonly min: Vec3; readonly max: Vec3; readonly size: Vec3 };
  readonly faceCount: number;
  readonly edgeCount: number;
  /** The folders around the body in the Items list; absent at the top. */
  readonly itemPath?: readonly string[];
}

const exact = (value: number): number => roundDecimals(value, EXACT_DECIMALS);
const exactVec = (vector: Vec3): Vec3 => roundVec(vector, EXACT_DECIMALS);

/** "?" stands for what the body lacks. */
const keysAt = (items: readonly { readonly key: string }[], indices: readonly number[]): readonly string[] =>
  indices.map((index) => items[index]?.key ?? "?");

/**
 * The steps are needed for the display name alone, which says which of them made the face.
 */
export function toFaceDescription(
  { id: bodyId, edges }: ResultBody,
  face: ResultFace,
  features: readonly FeatureRecord[],
): FaceDescription {
  const { key, aliases, surface, normal, centroid, area, adjacentFaces, edgeIndices } = face;
  return {
    bodyId,
    key,
    aliases,
    name: faceDisplayName(face, features),
    surface,
    normal: normal && exactVec(normal),
    centroid: exactVec(centroid),
    area: exact(area),
    adjacentFaces,
    edgeKeys: keysAt(edges, edgeIndices),
  };
}

export function toEdgeDescription({ id: bodyId, faces }: ResultBody, edge: ResultEdge): EdgeDescription {
  const { key, curve, midpoint, length, direction, radius, faceIndices } = edge;
  return {
    bodyId,
    key,
    name: edgeDisplayName(edge),
    curve,
    midpoint: exactVec(midpoint),
    length: exact(length),
    direction: direction && exactVec(direction),
    radius,
    faceKeys: keysAt(faces, faceIndices),
  };
}

/**
 * `box` collects whatever isn't named before it; only `min` and `max` are read from it, so nothing
 * else of the body reaches the client.
 */
export function bodySummary({
  id,
  name,
  color,
  createdBy,
  valid,
  volume,
  faces,
  edges,
  itemPath = [],
  ...box
}: ResultBody): BodySummary {
  // The size is taken from the rounded corners, so that it agrees with the `min` and `max` that
  // the client sees. It is rounded once more because subtracting brings new noise: 0.3 - 0.1 gives
  // 0.19999999999999998.
  const min = exactVec(box.min);
  const max = exactVec(box.max);
  return {
    id,
    name,
    color,
    createdBy,
    valid,
    volume: exact(volume),
    area: exact(faces.reduce((sum, face) => sum + face.area, 0)),
    bbox: { min, max, size: exactVec(vecSub(max, min)) },
    faceCount: faces.length,
    edgeCount: edges.length,
    ...(itemPath.length > 0 && { itemPath }),
  };
}

/** With these the program itself keeps track of copies, parts and sides; clients neither need nor may give them. */
const OWN_FIELDS = new Set([
  "copyNumbers",
  "copySeats",
  "heldBy",
  "hold",
  "knownPieces",
  "leftSlides",
  "partIds",
  "sideNames",
  "sketchNumbers",
]);

/** What `feature.create` and `feature.edit` call the parameters of a step. */
export function featureParams(feature: FeatureRecord): Readonly<Record<string, unknown>> {
  // These four belong to every step and aren't parameters; the underscored names only keep them
  // out of `params`.
  const { id: _id, name: _name, kind: _kind, suppressed: _suppressed, ...params } = feature;
  // Edits compare what a client gives with this result, so a field left out here counts there as
  // not stored.
  return Object.fromEntries(Object.entries(params).filter(([field]) => !OWN_FIELDS.has(field)));
}
