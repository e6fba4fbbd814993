import type { Vec3 } from "#foundation/math/vec3.ts";

import type { Oc } from "../library/oc.ts";
import type { TopologyIndex } from "../topology/topology-index.ts";

import { extractEdgeMesh } from "./extract-mesh.ts";
import { isSamePolyline, type FaceMesh, type Polyline } from "./face-mesh.ts";
import { meshCurvedFaces } from "./mesh-curved-faces.ts";
import { isAsFineAs, isSameTolerance, type MeshTolerance } from "./mesh-tolerance.ts";
import { planarFaceMesh, type Triangulate } from "./planar-face-mesh.ts";

export interface FaceMeshes {
  /** One for each face, and the known ones wherever they still fit. */
  readonly meshes: readonly FaceMesh[];
  /** One for each edge; the triangles on both its sides end at it. */
  readonly polylines: readonly Polyline[];
  /** At least as fine as was asked. */
  readonly tolerance: MeshTolerance;
}

const EXACT: MeshTolerance = { linear: 0, angular: 0 };
/** How much finer than asked new faces may become for the sake of known ones: final meshes serve a preview. */
const MAX_REFINEMENT = 4;

/**
 * Meshes the faces of a shape that are not known yet, so that all neighbours meet without gaps. The library meshes the
 * curved ones; the polylines of their edges are then the outlines from which the planar ones are triangulated.
 *
 * @param normals of the faces; null for those that are not planar
 */
export function tessellateFaces(
  oc: Oc,
  triangulate: Triangulate,
  topology: TopologyIndex,
  normals: readonly (Vec3 | null)[],
  known: readonly (FaceMesh | undefined)[],
  asked: MeshTolerance,
): FaceMeshes {
  const { edges, edgeGeoms, faceEdges } = topology;
  const curved = [...normals.keys()].filter((face) => !normals[face]);
  const tolerance = commonTolerance(
    curved.map((face) => known[face]?.tolerance),
    asked,
  );
  const meshes = new Map<number, FaceMesh>();
  for (const [face, mesh] of known.entries()) {
    if (mesh && (normals[face] || isSameTolerance(mesh.tolerance, tolerance))) meshes.set(face, mesh);
  }

  const forLibrary = new Set(curved);
  for (;;) {
    const polylines = meshCurvedFaces(oc, topology, [...forLibrary], meshes, tolerance);
    addPlanarEdges(oc, topology, meshes, tolerance, polylines);
    let unclear = 0;
    for (const [face, normal] of normals.entries()) {
      if (!normal || forLibrary.has(face)) continue;
      const borders = (faceEdges[face] ?? []).flatMap((edge) => polylines.get(edge) ?? []);
      if (meshes.get(face)?.borders.every((border, position) => isSamePolyline(border, borders[position]))) continue;
      const triangles = planarFaceMesh(normal, borders, triangulate);
      if (triangles) {
        meshes.set(face, { ...triangles, tolerance, borders });
      } else {
        meshes.delete(face);
        forLibrary.add(face);
        unclear += 1;
      }
    }
    if (unclear > 0) continue;

    const isExact = curved.length === 0 && edgeGeoms.every(({ curve }) => curve === "line");
    return {
      meshes: [...normals.keys()].flatMap((face) => meshes.get(face) ?? []),
      polylines: [...edges.keys()].flatMap((edge) => polylines.get(edge) ?? []),
      tolerance: isExact ? EXACT : tolerance,
    };
  }
}

/** The one that at least half of the faces are meshed with, if it is fine enough. */
function commonTolerance(found: readonly (MeshTolerance | undefined)[], asked: MeshTolerance): MeshTolerance {
  const counts = new Map<string, number>();
  for (const tolerance of found) {
    if (!tolerance || !isAsFineAs(tolerance, asked) || tolerance.linear * MAX_REFINEMENT < asked.linear) continue;
    const name = `${tolerance.linear} ${tolerance.angular}`;
    const count = (counts.get(name) ?? 0) + 1;
    if (2 * count >= found.length) return tolerance;
    counts.set(name, count);
  }
  return asked;
}

/** Completes the polylines with those of the edges that have no curved face, from known meshes as far as possible. */
function addPlanarEdges(
  oc: Oc,
  { edges, edgeGeoms, faceEdges }: TopologyIndex,
  meshes: ReadonlyMap<number, FaceMesh>,
  tolerance: MeshTolerance,
  polylines: Map<number, Polyline>,
): void {
  for (const [face, mesh] of meshes) {
    const isFit = isSameTolerance(mesh.tolerance, tolerance);
    for (const [position, border] of mesh.borders.entries()) {
      const edge = faceEdges[face]?.[position] ?? -1;
      if (!polylines.has(edge) && (isFit || edgeGeoms[edge]?.curve === "line")) polylines.set(edge, border);
    }
  }
  const missing = [...edges.keys()].filter((edge) => !polylines.has(edge));
  if (missing.length === 0) return;
  const shapes = missing.flatMap((edge) => edges[edge] ?? []);
  for (const [position, line] of extractEdgeMesh(oc, shapes, shapes, tolerance).entries()) {
    polylines.set(missing[position] ?? -1, line);
  }
}
