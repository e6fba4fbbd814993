/*
 * Measures the least distance between two targets, each a body, a face, an edge or a point. Two
 * bodies go straight to `nearestOfBodies`; other targets first become library shapes in `measured`
 * and are compared by `nearestBetween`. Unless one of them is a point, that answer then passes
 * `withMissedNearest` together with the meshes of both. Bodies are taken where they were modelled,
 * without a pose.
 */
import { vecAt } from "#foundation/basics/math/vec3.ts";
import { NO_PLACEMENT } from "#foundation/geometry/placement.ts";
import type { Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import { vertexAt } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { DistanceResult, DistanceTarget } from "#kernel/protocol/measuring.ts";
import type { QueriedModel } from "#kernel/session/model-operations.ts";

import { clearanceMeshOf, meshedFacesOf, shownTolerance } from "./body-mesh.ts";
import { clearanceMeshOfPiece } from "./mesh-bound/clearance-mesh.ts";
import { withMissedNearest, type MeshedShapes } from "./missed-nearest.ts";
import { nearestBetween } from "./nearest-between.ts";
import { nearestOfBodies } from "./nearest-of-bodies.ts";
import { queriedBody } from "./queried-body.ts";

interface Measured {
  readonly shape: TopoDS_Shape;
  /**
   * A function, so that a measurement from a point, which doesn't use meshes, makes none. Null
   * where there is nothing to make a mesh of.
   */
  readonly meshed: () => MeshedShapes | null;
}

/** The pieces of a polyline, as triangles without an area. */
function trianglesOfSegments(segments: Float32Array): readonly Triangle[] {
  // A piece has both its ends, six numbers, and shares none with the next: 12 numbers give two
  // pieces, from points 0 and 1 and from points 2 and 3.
  return Array.from({ length: segments.length / 6 }, (_, index) => {
    const end = vecAt(segments, 2 * index + 1);
    return [vecAt(segments, 2 * index), end, end];
  });
}

function measured(model: QueriedModel, target: DistanceTarget): Measured {
  const { oc, topologyOf, edgeKeysOf } = model.context;
  if (target.kind === "point") return { shape: vertexAt(oc, target.point), meshed: () => null };
  const body = queriedBody(model, target.bodyId);
  const { faces, edges } = topologyOf(body.shape);
  if (target.kind === "body") return { shape: body.shape, meshed: () => meshedFacesOf(model, body, NO_PLACEMENT) };
  // All count as curved: a flat face may have a round border.
  const alone = (shape: TopoDS_Shape, triangles: readonly Triangle[] = []): MeshedShapes | null => {
    if (triangles.length === 0) return null;
    // Twice the tolerance is also the most that `buildClearanceMesh` lets a facet deviate.
    const mesh = clearanceMeshOfPiece(triangles, 2 * shownTolerance(model, body));
    return { mesh, shapes: [shape], pose: NO_PLACEMENT };
  };
  if (target.kind === "edge") {
    // An unknown key gives the index -1, where the list has nothing, so it ends in the error
    // below. The keys must be in the order of the topology's edges.
    const edge = edges[edgeKeysOf(body).indexOf(target.edgeKey)];
    if (!edge) throw new Error(`Missing edge "${target.edgeKey}"`);
    const meshed = () => {
      const shown = model.shownBody(body).edges.find(({ key }) => key === target.edgeKey);
      return alone(edge, shown && trianglesOfSegments(shown.segments));
    };
    return { shape: edge, meshed };
  }
  const { faceKey } = target;
  // A face is found by its aliases too. The same index then picks the library's face and the
  // facets of the mesh, so all three must number faces alike.
  const index = body.faces.findIndex(({ key, aliases }) => key === faceKey || aliases.includes(faceKey));
  const face = faces[index];
  if (!face) throw new Error(`Missing face "${faceKey}"`);
  const meshed = () => {
    const facets = clearanceMeshOf(model, body)?.mesh.faces.get(index)?.all();
    return alone(
      face,
      facets?.map(({ corners }) => corners),
    );
  };
  return { shape: face, meshed };
}

export function measureDistance(model: QueriedModel, a: DistanceTarget, b: DistanceTarget): DistanceResult {
  const { oc } = model.context;
  if (a.kind === "body" && b.kind === "body") {
    const posed = ({ bodyId }: { readonly bodyId: string }) => ({
      body: queriedBody(model, bodyId),
      pose: NO_PLACEMENT,
    });
    const { distance, pointA, pointB } = nearestOfBodies(model, posed(a), posed(b));
    // Only these fields are passed on; whether one body lies inside the other is not part of a
    // distance.
    return { distance, pointA, pointB };
  }
  const [first, second] = [measured(model, a), measured(model, b)];
  const found = nearestBetween(oc, first.shape, second.shape);
  const isFromPoint = a.kind === "point" || b.kind === "point";
  const { distance, pointA, pointB } = isFromPoint
    ? found
    : withMissedNearest(oc, found, first.meshed(), second.meshed());
  return { distance, pointA, pointB };
}
