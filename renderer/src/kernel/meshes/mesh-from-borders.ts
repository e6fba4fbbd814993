import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { cylinderFaceMesh } from "./cylinder-face-mesh.ts";
import type { Triangles } from "./face-mesh.ts";
import { planarFaceMesh } from "./planar-face-mesh.ts";
import type { Polyline } from "./polyline.ts";

/** Meshes a face from the polylines of its edges; null when they don't allow it. */
export type BorderMesher = (borders: readonly Polyline[]) => Triangles | null;

/** Null for a face that is curved in a way that takes the library. */
export function borderMesherOf(
  { id }: FaceGeometry,
  edges: readonly EdgeGeometry[],
  triangulate: Triangulate,
): BorderMesher | null {
  if (id.type === "plane") return (borders) => planarFaceMesh(id.normal, borders, triangulate);
  if (id.type !== "cylinder") return null;
  const arcs = [...edges.keys()].filter((edge) => edges[edge]?.curve !== "line");
  const [first, second] = arcs.map((edge) => edges[edge]);
  const areAlike =
    arcs.length === 2 &&
    // A vertex on a straight side is a corner of the neighbours' triangles, and would be none of these.
    edges.length <= 4 &&
    first?.curve === "circle" &&
    second?.curve === "circle" &&
    Math.abs(first.length - second.length) < 1e-6;
  return areAlike
    ? (borders) => {
        const [near, far] = arcs.map((edge) => borders[edge]);
        return near && far ? cylinderFaceMesh(id, near, far) : null;
      }
    : null;
}
