import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ValidationContext } from "../../document/validation-context.ts";
import type { EdgeRef } from "../../references/face-and-edge-refs.ts";
import { objectChecks } from "../field-checks.ts";

import { checkMeshElement } from "./mesh-datum.ts";

/** A point that a construction plane or axis goes through. */
export type PointRef =
  | { readonly kind: "point"; readonly point: Vec3 }
  /** The end that is nearer to `near`. */
  | { readonly kind: "edgeEnd"; readonly edge: EdgeRef; readonly near: Vec3 }
  | { readonly kind: "edgeMid" | "circleCenter"; readonly edge: EdgeRef }
  /** `point` is where the vertex was when it was picked. */
  | { readonly kind: "meshVertex"; readonly meshId: string; readonly vertex: number; readonly point: Vec3 };

export function validateDatumPoint(value: unknown, path: string, context: ValidationContext): void {
  const check = objectChecks(value, path, context);
  const kind = check.oneOf(
    "kind",
    ["point", "edgeEnd", "edgeMid", "circleCenter", "meshVertex"],
    'expected "point", "edgeEnd", "edgeMid", "circleCenter" or "meshVertex"',
  );
  if (kind === "meshVertex") checkMeshElement(check, "vertex");
  if (kind === "point" || kind === "meshVertex") check.vec3("point");
  else check.edge("edge");
  if (kind === "edgeEnd") check.vec3("near");
}

export const isMeshVertex = ({ kind }: PointRef): boolean => kind === "meshVertex";
