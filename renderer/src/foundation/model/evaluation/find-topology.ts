import type { EdgeRef, EdgeSignature, FaceRef, FaceSignature } from "../references/face-and-edge-refs.ts";
import { stripDuplicateSuffix, stripEdgeSuffix } from "../references/topology-keys.ts";

import type { EvaluatedCurve, EvaluatedSketch } from "./evaluated-sketch.ts";
import type { EvaluationResult } from "./evaluation-result.ts";
import type { ResultBody, ResultEdge, ResultFace } from "./result-body.ts";

type BodyFaces = Pick<ResultBody, "faces">;
type BodyEdges = Pick<ResultBody, "edges">;

/**
 * Finds the first item that bears one of the names. A large selection looks up every face of a body after each edit,
 * so a list is indexed once, when it is first searched.
 */
function lookUp<Item extends object>(namesOf: (item: Item) => readonly string[]) {
  const indexes = new WeakMap<readonly Item[], ReadonlyMap<string, Item>>();
  return (items: readonly Item[], name: string): Item | undefined => {
    let index = indexes.get(items);
    if (!index) {
      // The last entry of a name wins, and the first item is to be found.
      index = new Map(items.flatMap((item) => namesOf(item).map((itemName) => [itemName, item] as const)).toReversed());
      indexes.set(items, index);
    }
    return index.get(name);
  };
}

const faceByKey = lookUp<ResultFace>(({ key }) => [key]);
const faceByAlias = lookUp<ResultFace>(({ aliases }) => aliases);
const faceByBaseKey = lookUp<ResultFace>(({ key }) => [stripDuplicateSuffix(key)]);
const edgeByKey = lookUp<ResultEdge>(({ key }) => [key]);
const edgeByBaseKey = lookUp<ResultEdge>(({ key }) => [stripEdgeSuffix(key)]);

/**
 * How far a search goes: the key alone; also the key without its counter, which comes and goes with the neighbours; or
 * former keys as well.
 */
export type KeyMatch = "exact" | "withoutCounter" | "any";

export const findFace = ({ faces }: BodyFaces, key: string, match: KeyMatch = "any"): ResultFace | undefined =>
  faceByKey(faces, key) ??
  (match === "any" ? faceByAlias(faces, key) : undefined) ??
  (match === "exact" ? undefined : faceByBaseKey(faces, stripDuplicateSuffix(key)));

export const findEdge = ({ edges }: BodyEdges, key: string, match: KeyMatch = "any"): ResultEdge | undefined =>
  edgeByKey(edges, key) ?? (match === "exact" ? undefined : edgeByBaseKey(edges, stripEdgeSuffix(key)));

export const faceSignature = ({ surface, normal, centroid, area, adjacentFaces }: ResultFace): FaceSignature => ({
  surface,
  normal,
  centroid,
  area,
  adjacentFaces,
});

export const edgeSignature = ({ curve, midpoint, length, direction }: ResultEdge): EdgeSignature => ({
  curve,
  midpoint,
  length,
  direction,
});

type EvaluatedBodies = Pick<EvaluationResult, "bodies">;

export const findBody = ({ bodies }: EvaluatedBodies, bodyId: string): ResultBody | undefined =>
  bodies.find(({ id }) => id === bodyId);

type EvaluatedSketches = Pick<EvaluationResult, "sketches">;

export const findSketch = ({ sketches }: EvaluatedSketches, featureId: string): EvaluatedSketch | undefined =>
  sketches.find((sketch) => sketch.featureId === featureId);

export const findCurve = (result: EvaluatedSketches, featureId: string, entityId: string): EvaluatedCurve | undefined =>
  findSketch(result, featureId)?.curves.find((curve) => curve.entityId === entityId);

/** The face as a step refers to it. */
export const faceRefOf = (bodyId: string, face: ResultFace): FaceRef => ({
  bodyId,
  key: face.key,
  signature: faceSignature(face),
});

export const edgeRefOf = (bodyId: string, edge: ResultEdge): EdgeRef => ({
  bodyId,
  key: edge.key,
  signature: edgeSignature(edge),
});

/** Null once the body or the face is gone. */
export function faceRefAt(result: EvaluatedBodies, bodyId: string, key: string, match?: KeyMatch): FaceRef | null {
  const body = findBody(result, bodyId);
  const face = body && findFace(body, key, match);
  return face ? faceRefOf(bodyId, face) : null;
}

export function edgeRefAt(result: EvaluatedBodies, bodyId: string, key: string, match?: KeyMatch): EdgeRef | null {
  const body = findBody(result, bodyId);
  const edge = body && findEdge(body, key, match);
  return edge ? edgeRefOf(bodyId, edge) : null;
}

export function isPlanarFaceAt(result: EvaluatedBodies, bodyId: string, key: string): boolean {
  const body = findBody(result, bodyId);
  const face = body && findFace(body, key);
  return face?.surface === "plane" && face.normal !== null;
}
