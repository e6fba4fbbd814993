/*
 * Resolves refs, which hold only ids and keys, into items with the geometry, name and material
 * needed for measuring. Lookups run afresh against the context passed in, so a ref may outlive its
 * thing and then gives null. The `kind` of the result tells the later steps which fields they may
 * read.
 */
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { meshBodyOf } from "#foundation/model/reference-mesh/display-body.ts";

import type { MeasureRef, PointRef } from "./measure-ref.ts";
import type { MeasureContext } from "./measurement.ts";

interface Named {
  /** With the key that the thing has now. */
  readonly ref: MeasureRef;
  readonly name: string;
}

export interface SolidItem extends Named {
  readonly kind: "body" | "mesh";
  readonly body: ResultBody;
  /**
   * Filled in for bodies only, and only when the context knows their material. Meshes go without
   * and are weighed as the default material.
   */
  readonly materialId?: string | undefined;
}

export interface FaceItem extends Named {
  readonly kind: "face";
  readonly body: ResultBody;
  readonly face: ResultFace;
}

export interface EdgeItem extends Named {
  readonly kind: "edge";
  readonly edge: ResultEdge;
}

export type MeasuredItem = SolidItem | FaceItem | EdgeItem | (Named & Pick<PointRef, "kind" | "point">);

/**
 * Narrows the type, so that `every(isSolidItem)` gives access to `body` on the whole list.
 */
export const isSolidItem = (item: MeasuredItem): item is SolidItem => item.kind === "body" || item.kind === "mesh";

/** Null when the thing is gone. */
export function measuredItem(ref: MeasureRef, context: MeasureContext): MeasuredItem | null {
  if (ref.kind === "point") return { kind: "point", ref, name: ref.label, point: ref.point };
  if (ref.kind === "mesh") {
    const mesh = context.referenceMeshes?.find(({ id }) => id === ref.meshId);
    return mesh ? { kind: "mesh", ref, name: mesh.name, body: meshBodyOf(mesh) } : null;
  }
  const body = findBody(context, ref.bodyId);
  if (!body) return null;
  // `||` instead of `??` makes an empty name from the context fall back to the body's own.
  const name = context.bodyName?.(body) || body.name;
  if (ref.kind === "body") return { kind: "body", ref, name, body, materialId: context.materials?.get(body.id) };
  if (ref.kind === "face") {
    const face = findFace(body, ref.faceKey);
    // The face found may have another key than the one asked for. The new key goes into the ref,
    // so that `distance` is later asked about the face as it is now.
    return face ? { kind: "face", ref: { ...ref, faceKey: face.key }, name: `${name} · face`, body, face } : null;
  }
  // Edges are looked up in exact mode and keep their ref unchanged.
  const edge = findEdge(body, ref.edgeKey, "exact");
  return edge ? { kind: "edge", ref, name: `${name} · edge`, edge } : null;
}
