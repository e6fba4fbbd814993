import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { drawEdges } from "./extract-mesh.ts";
import type { FaceMesh } from "./face-mesh.ts";
import { meshCurvedFaces } from "./mesh-curved-faces.ts";
import { borderMesherOf, type BorderMesher } from "./mesh-from-borders.ts";
import { isAsFineAs, isSameTolerance, type MeshTolerance } from "./mesh-tolerance.ts";
import { patchMesherOf } from "./patch-face-mesh.ts";
import { isSamePolyline, type Polyline } from "./polyline.ts";
import { needleMesherOf, tubeMesherOf } from "./tube-face-mesh.ts";
import { VertexPositions } from "./vertex-positions.ts";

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
 * Meshes the faces of a shape that are not known yet, so that all neighbours meet without gaps. Faces with a simple
 * surface are meshed from the polylines of their edges, the others by the library, which then gives the polylines.
 */
export function tessellateFaces(
  oc: Oc,
  triangulate: Triangulate,
  topology: TopologyIndex,
  faces: readonly FaceGeometry[],
  known: readonly (FaceMesh | undefined)[],
  asked: MeshTolerance,
): FaceMeshes {
  const { edges, edgeGeoms, faceEdges } = topology;
  const edgesOf = (face: number) => (faceEdges[face] ?? []).flatMap((edge) => edgeGeoms[edge] ?? []);
  // Straight edges and flat faces are the same at every tolerance.
  const round = [...faces.keys()].filter(
    (face) => faces[face]?.surface !== "plane" || edgesOf(face).some(({ curve }) => curve !== "line"),
  );
  const tolerance = commonTolerance(
    round.map((face) => known[face]?.tolerance),
    asked,
  );

  const gridMesherOf = (index: number): BorderMesher | null => {
    const face = topology.faces[index];
    // Two ends, and a seam or two sides.
    const { length } = edgesOf(index);
    if (!face || length < 3 || length > 4) return null;
    if (faces[index]?.surface === "cone" && length === 3) return needleMesherOf(oc, face, edgesOf(index));
    const tube = faces[index]?.surface === "other" ? tubeMesherOf(oc, face, length, tolerance) : null;
    return tube ?? patchMesherOf(oc, face, edgesOf(index), tolerance);
  };
  const simple = faces.map((face, index) => borderMesherOf(face, edgesOf(index), triangulate));
  const meshes = new Map<number, FaceMesh>();
  for (const [face, mesh] of known.entries()) {
    if (mesh && (simple[face] || isSameTolerance(mesh.tolerance, tolerance))) meshes.set(face, mesh);
  }
  const gridMesher = (index: number): BorderMesher | null => {
    const mesh = meshes.get(index);
    if (!mesh) return gridMesherOf(index);
    return mesh.isFromBorders ? (borders) => gridMesherOf(index)?.(borders) ?? null : null;
  };
  const meshers = new Map(simple.map((mesher, index) => [index, mesher ?? gridMesher(index)]));

  const forLibrary = new Set([...faces.keys()].filter((face) => !meshers.get(face)));
  for (;;) {
    const polylines = meshCurvedFaces(oc, topology, [...forLibrary], meshes, tolerance, triangulate);
    addOtherEdges(oc, topology, meshes, tolerance, polylines);

    // Faces whose borders touch or cross each other, or whose arcs differ.
    const unclear: number[] = [];
    for (const [face, mesher] of meshers) {
      if (!mesher || forLibrary.has(face)) continue;
      const borders = (faceEdges[face] ?? []).flatMap((edge) => polylines.get(edge) ?? []);
      if (meshes.get(face)?.borders.every((border, position) => isSamePolyline(border, borders[position]))) continue;
      const triangles = mesher(borders);
      if (triangles) meshes.set(face, { ...triangles, tolerance, borders, isFromBorders: true });
      else unclear.push(face);
    }
    if (unclear.length === 0) {
      return {
        meshes: [...faces.keys()].flatMap((face) => meshes.get(face) ?? []),
        polylines: [...edges.keys()].flatMap((edge) => polylines.get(edge) ?? []),
        tolerance: round.length > 0 ? tolerance : EXACT,
      };
    }
    for (const face of unclear) {
      meshes.delete(face);
      forLibrary.add(face);
    }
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

/** Completes the polylines with those of edges between simple faces, from known meshes as far as possible. */
function addOtherEdges(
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

  const vertices = new VertexPositions();
  for (const line of polylines.values()) vertices.add(line);
  const shapes = missing.flatMap((edge) => edges[edge] ?? []);
  for (const [position, line] of drawEdges(oc, shapes, tolerance).entries()) {
    vertices.join(line);
    polylines.set(missing[position] ?? -1, line);
  }
}
