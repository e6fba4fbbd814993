/*
 * Translates between the targets that clients write and the references that the measuring code
 * works with. Incoming values are checked step by step and resolved against the model of the given
 * scope, so that a reference names a body, face or edge that exists there. The way back turns a
 * reference into a target that can be sent or stored again.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { defRef, nonEmptyStringSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { variantSchema } from "#foundation/basics/json-schema/variant-schema.ts";
import { isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import {
  requireBody,
  resolveEdgeInput,
  resolveOneFace,
  type ReferenceScope,
} from "#interface/agent-api/references/resolve-reference.ts";

import type { KernelRef } from "../exact-distance.ts";
import type { MeasureRef } from "../measurement/measure-ref.ts";

export const MEASURE_TARGET_DEF: JsonSchema = {
  description:
    "What to measure: a body, a face or edge (key or selector matching exactly one), or a world point [x, y, z] (mm).",
  oneOf: [
    variantSchema("body", { bodyId: nonEmptyStringSchema }),
    variantSchema("face", { face: defRef("FaceInput") }),
    variantSchema("edge", { edge: defRef("EdgeInput") }),
    variantSchema("point", { point: defRef("Vec3") }),
  ],
};

/**
 * Request schemas point to the definition by this name instead of containing a copy, so the name
 * must match the one it is registered under.
 */
export const targetSchema = defRef("MeasureTarget");

/** `path` begins the messages. */
export function resolveMeasureTarget(value: unknown, scope: ReferenceScope, path: string): KernelRef {
  // Tested before the fields are read, because destructuring null would throw an error without a
  // path.
  if (!isRecord(value)) throw new ApiError("invalidParams", `${path}: expected an object`);
  const { kind, point } = value;
  // A missing `bodyId` becomes the text "undefined" and is looked up like any other id, so it ends
  // in the same error as an unknown body.
  if (kind === "body") return { kind, bodyId: requireBody(scope, String(value.bodyId)).id };
  if (kind === "face") {
    const { bodyId, key } = resolveOneFace(value.face, scope, `${path}.face`);
    return { kind, bodyId, faceKey: key };
  }
  if (kind === "edge") {
    // A selector may match any number of edges, but a measurement needs one. The second entry is
    // enough to tell that there are too many; "|Z" on a block matches four and is refused with
    // that count.
    const edges = resolveEdgeInput(value.edge, scope, `${path}.edge`);
    const [edge, another] = edges;
    if (edge && !another) return { kind, bodyId: edge.bodyId, edgeKey: edge.key };
    throw new ApiError("referenceNotFound", `${path}.edge: matched ${edges.length} edges, expected one`, {
      hint: "Narrow the selector or pass an explicit {bodyId, key} from edges.list.",
    });
  }
  // Everything but a point has returned or thrown by now, so what is left is either a point or an
  // unknown kind.
  if (kind !== "point") throw new ApiError("invalidParams", `${path}.kind: expected "body", "face", "edge" or "point"`);
  if (!isVec3(point)) throw new ApiError("invalidParams", `${path}.point: expected [x, y, z]`);
  return { kind, point, label: "Point" };
}

/** The parameters `a` and `b`. */
export const resolveTargetPair = (
  { a, b }: Readonly<Record<string, unknown>>,
  scope: ReferenceScope,
): readonly [KernelRef, KernelRef] => [resolveMeasureTarget(a, scope, "a"), resolveMeasureTarget(b, scope, "b")];

/** As requests and stored checks name the thing; they can't name a reference mesh. */
export function measureRefToTarget(ref: MeasureRef): object | null {
  // Faces and edges are written by key and not by the selector that first found them, so the
  // target names that very face or edge.
  switch (ref.kind) {
    case "body":
      return { kind: "body", bodyId: ref.bodyId };
    case "face":
      return { kind: "face", face: { bodyId: ref.bodyId, key: ref.faceKey } };
    case "edge":
      return { kind: "edge", edge: { bodyId: ref.bodyId, key: ref.edgeKey } };
    case "point":
      // The label is dropped; resolving the target again gives it the label "Point".
      return { kind: "point", point: ref.point };
    case "mesh":
      // Callers have to deal with null before they send or store the result.
      return null;
  }
}
