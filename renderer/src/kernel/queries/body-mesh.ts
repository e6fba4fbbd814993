/*
 * Builds the meshes that clearance queries work on and keeps one for each shape. A body's shown
 * mesh is fetched from the model, turned into a clearance mesh and stored with what is needed to
 * judge it. Callers that also need the faces and a pose get them combined with the same stored
 * mesh.
 */
import type { RigidTransform } from "#foundation/geometry/placement.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { meshTolerance, TESSELLATION_QUALITY } from "#kernel/meshes/mesh-tolerance.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { QueriedModel } from "#kernel/session/model-operations.ts";

import { buildClearanceMesh, type ClearanceMesh } from "./mesh-bound/clearance-mesh.ts";
import type { MeshedShapes } from "./missed-nearest.ts";

interface MeshOfBody {
  readonly mesh: ClearanceMesh;
  /** It covers all of a valid solid: only then are bounds from it true. */
  readonly isWhole: boolean;
  /** How many faces are neither flat nor round. */
  readonly freeFaces: number;
}

/**
 * Keyed by the shape object, so a body whose shape is replaced gets a new mesh. Null records a
 * failed attempt, and the weak keys let entries go with their shapes.
 */
const meshes = new WeakMap<TopoDS_Shape, MeshOfBody | null>();

export const shownTolerance = ({ context }: QueriedModel, body: BodyRecord): number =>
  meshTolerance(context.diagonalOf(body.shape), TESSELLATION_QUALITY.final).linear;

/** Null for a body that can't be meshed. */
export function clearanceMeshOf(model: QueriedModel, body: BodyRecord): MeshOfBody | null {
  // Asks `has` and not `get`, so that a stored null is not tried again.
  if (!meshes.has(body.shape)) {
    try {
      const { valid, mesh, faces } = model.shownBody(body);
      // `every` is true for an empty list, so a body without faces has to be ruled out separately.
      const isWhole = valid && faces.length > 0 && faces.every(({ triangleCount }) => triangleCount > 0);
      const surfaces = faces.map(({ surface }) => surface);
      const freeFaces = surfaces.filter((surface) => surface === "other").length;
      meshes.set(body.shape, {
        mesh: buildClearanceMesh(mesh, surfaces, shownTolerance(model, body)),
        isWhole,
        freeFaces,
      });
    } catch (error) {
      // Thrown before null is stored, so an error of this kind does not mark the shape as one that
      // can't be meshed.
      if (endsAttempts(model.context.oc, error)) throw error;
      meshes.set(body.shape, null);
    }
  }
  return meshes.get(body.shape) ?? null;
}

export function meshedFacesOf(model: QueriedModel, body: BodyRecord, pose: RigidTransform): MeshedShapes | null {
  const mesh = clearanceMeshOf(model, body)?.mesh;
  // The pose is only passed along; the stored mesh does not depend on it, so one mesh serves a
  // body in any position.
  return mesh ? { mesh, shapes: model.context.topologyOf(body.shape).faces, pose } : null;
}
