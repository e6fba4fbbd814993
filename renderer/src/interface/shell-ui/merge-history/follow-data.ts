/*
 * Walks any plain value and returns a copy in which references to old bodies, faces and edges
 * point to the merged ones. followData and followRecord call each other down through nested arrays
 * and records.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import { matchEdge, matchFace, type MergedBody } from "./match-bodies.ts";

/** By the ids that the bodies had. */
export type MergedBodies = ReadonlyMap<string, MergedBody>;

/**
 * Only keys with "|" are tried as edges; one that names no edge is still tried as a face.
 */
function follow(bodyId: string, key: string, bodies: MergedBodies): FaceRef | EdgeRef | undefined {
  const body = bodies.get(bodyId);
  if (!body) return undefined;
  const edge = key.includes("|") && findEdge(body.old, key);
  if (edge) return matchEdge(body, edge);
  const face = findFace(body.old, key);
  return face && matchFace(body, face);
}

/** Plain data, such as the parameters of a check, with the merged bodies, faces and edges in place of the old ones. */
export function followData(value: unknown, bodies: MergedBodies): unknown {
  // Any string equal to an old body id is replaced, wherever it stands; member names are not.
  if (isString(value)) return bodies.get(value)?.merged.id ?? value;
  if (Array.isArray(value)) return value.map((item) => followData(item, bodies));
  if (!isRecord(value)) return value;
  const { bodyId, key, signature } = value;
  const found = isString(bodyId) && isString(key) ? follow(bodyId, key, bodies) : undefined;
  // Keeps the form of the reference: without a signature before, none is added.
  if (found) return signature === undefined ? { bodyId: found.bodyId, key: found.key } : found;
  return followRecord(value, bodies);
}

export const followRecord = (record: Readonly<Record<string, unknown>>, bodies: MergedBodies) =>
  Object.fromEntries(Object.entries(record).map(([name, member]) => [name, followData(member, bodies)]));
