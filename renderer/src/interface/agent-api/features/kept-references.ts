/*
 * Collects the complete face and edge references inside a step, at any depth, and offers them for
 * lookup by body and key. This lets an edit name geometry again that the current evaluation no
 * longer has.
 */
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";

import type { KeptReferences } from "../references/resolve-reference.ts";

/** The faces and edges that a step refers to. */
export function referencesOf(feature: FeatureRecord): { faces: readonly FaceRef[]; edges: readonly EdgeRef[] } {
  const faces: FaceRef[] = [];
  const edges: EdgeRef[] = [];
  const visit = (value: unknown): void => {
    if (Array.isArray(value)) for (const item of value) visit(item);
    if (!isRecord(value)) return;
    const { bodyId, key, signature } = value;
    // Without all three parts it is no stored reference, so the search goes on in its members. A
    // complete one is taken whole and not searched further.
    if (!isString(bodyId) || !isString(key) || !isRecord(signature)) {
      for (const member of Object.values(value)) visit(member);
    } else if ("curve" in signature) edges.push(FEATURE_CONTEXT.edgeRef(value, key));
    else faces.push(FEATURE_CONTEXT.faceRef(value, key));
  };
  visit(feature);
  return { faces, edges };
}

export function keptReferencesOf(feature: FeatureRecord): KeptReferences {
  const references = referencesOf(feature);
  // A face that is named twice is held once, with the later reference. Lookups of unknown names
  // give undefined.
  const faces = new Map(references.faces.map((face) => [nameOf(face.bodyId, face.key), face]));
  const edges = new Map(references.edges.map((edge) => [nameOf(edge.bodyId, edge.key), edge]));
  return {
    face: (bodyId, key) => faces.get(nameOf(bodyId, key)),
    edge: (bodyId, key) => edges.get(nameOf(bodyId, key)),
  };
}

const nameOf = (bodyId: string, key: string): string => `${bodyId} ${key}`;
