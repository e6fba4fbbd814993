/*
 * Converts between where bodies rest in the document and where they are shown, reading each matrix
 * as a rigid transform. transformedBodies swaps a body that has a matrix for a moved one and
 * remembers it, so the same body with the same matrix gives the same object again. pointAtRest
 * goes the opposite way for a single point.
 */
import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { inversePlacement, rigidTransformOf, transformPointBy } from "#foundation/geometry/placement.ts";
import { moveEdges, moveFaces, moveMesh } from "#foundation/model/evaluation/move-mesh.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { BodyTransforms } from "../scene-inputs.ts";

import { transformBounds } from "./shown-bodies.ts";

/** Where a point of a body that is shown elsewhere lies in the document. */
export function pointAtRest(shown: Vec3, transforms: BodyTransforms | null, bodyId: string): Vec3 {
  const matrix = transforms?.get(bodyId);
  return matrix ? transformPointBy(inversePlacement(rigidTransformOf([...matrix])), shown) : shown;
}

interface MovedBody {
  readonly matrix: Matrix4;
  readonly body: ResultBody;
}

const movedBodies = new WeakMap<ResultBody, MovedBody>();

/** The bodies where they are shown. Their meshes are moved only when somebody reads them. */
export function transformedBodies(
  bodies: readonly ResultBody[],
  transforms: BodyTransforms | null,
): readonly ResultBody[] {
  if (!transforms || !bodies.some(({ id }) => transforms.has(id))) return bodies;
  return bodies.map((body) => {
    const matrix = transforms.get(body.id);
    if (!matrix) return body;
    const known = movedBodies.get(body);
    // Matrices are compared by identity, and just the latest is kept for each body: an equal but
    // new matrix makes a new body.
    if (known?.matrix === matrix) return known.body;
    const moved = movedBody(body, matrix);
    movedBodies.set(body, { matrix, body: moved });
    return moved;
  });
}

function once<Value>(make: () => Value): () => Value {
  // The wrapping record marks the value as made even if it is null or undefined.
  let made: { readonly value: Value } | null = null;
  return () => (made ??= { value: make() }).value;
}

function movedBody(body: ResultBody, matrix: Matrix4): ResultBody {
  const transform = rigidTransformOf([...matrix]);
  const mesh = once(() => moveMesh(body.mesh, transform));
  const faces = once(() => moveFaces(body.faces, transform));
  const edges = once(() => moveEdges(body.edges, transform));
  // A moved body that kept its instance could be taken for a copy and drawn with its source's mesh
  // and placement.
  const { instance: _movedAway, meshId: _unmoved, ...rest } = body;
  return {
    ...rest,
    ...transformBounds(matrix, body),
    // Spreading the moved body would run all three getters and so do the postponed work at once.
    get mesh() {
      return mesh();
    },
    get faces() {
      return faces();
    },
    get edges() {
      return edges();
    },
  };
}
