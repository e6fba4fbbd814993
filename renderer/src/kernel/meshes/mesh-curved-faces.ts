import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { extractEdgeMesh, extractMesh } from "./extract-mesh.ts";
import { faceMeshWithin, isFarOff, isTurned } from "./face-mesh-within.ts";
import type { FaceMesh } from "./face-mesh.ts";
import type { MeshTolerance } from "./mesh-tolerance.ts";
import { isSamePolyline, type Polyline } from "./polyline.ts";
import { refineMesh } from "./refine-mesh.ts";
import { VertexPositions } from "./vertex-positions.ts";

const LAST_ROUND = 2;

/**
 * Lets the library mesh those of the faces that have no mesh yet, and answers the polylines of all their edges by the
 * edge's number. An edge between two curved faces can come out with fewer points when one of them is meshed alone;
 * faces that then disagree are meshed again together.
 */
export function meshCurvedFaces(
  oc: Oc,
  topology: TopologyIndex,
  faces: readonly number[],
  meshes: Map<number, FaceMesh>,
  tolerance: MeshTolerance,
  triangulate: Triangulate,
): Map<number, Polyline> {
  let batch = faces.filter((face) => !meshes.has(face));
  for (let round = 0; ; round += 1) {
    for (const [face, mesh] of meshTogether(oc, topology, batch, tolerance, triangulate)) meshes.set(face, mesh);
    const polylines = new Map<number, Polyline>();
    const disagreeing = [...new Set([...batch, ...faces])].filter(
      (face) => !addBorders(polylines, topology.faceEdges[face] ?? [], meshes.get(face)?.borders ?? []),
    );
    // After the last round all were meshed together: what disagrees even then is broken, as in a damaged file.
    if (disagreeing.length === 0 || round === LAST_ROUND) return polylines;
    batch = round === 0 ? [...batch, ...disagreeing] : [...faces];
  }
}

/** False when an edge has another polyline already. */
function addBorders(polylines: Map<number, Polyline>, edges: readonly number[], borders: readonly Polyline[]): boolean {
  return borders.every((border, position) => {
    const edge = edges[position] ?? -1;
    const polyline = polylines.get(edge);
    if (!polyline) polylines.set(edge, border);
    return !polyline || isSamePolyline(border, polyline);
  });
}

function meshTogether(
  oc: Oc,
  { faces, edges, faceEdges, edgeFaces }: TopologyIndex,
  batch: readonly number[],
  tolerance: MeshTolerance,
  triangulate: Triangulate,
): readonly (readonly [face: number, mesh: FaceMesh])[] {
  if (batch.length === 0) return [];
  const shapes = batch.flatMap((face) => faces[face] ?? []);
  const triangles = extractMesh(oc, shapes, tolerance).map((mesh, position) => {
    const shape = shapes[position];
    return shape ? refineMesh(oc, shape, mesh, tolerance) : mesh;
  });
  const bounding = [...new Set(batch.flatMap((face) => faceEdges[face] ?? []))];
  const lines = extractEdgeMesh(
    oc,
    bounding.flatMap((edge) => edges[edge] ?? []),
    shapes,
    tolerance,
  );
  const polylines = new Map(lines.map((line, position) => [bounding[position] ?? -1, line]));
  const leftOut = batch.filter((_, position) => triangles[position]?.indices.length === 0);
  if (leftOut.length > 0) {
    const meshed = new Set(batch.filter((face) => !leftOut.includes(face)).flatMap((face) => faceEdges[face] ?? []));
    joinLoose(polylines, meshed);
  }
  // The library's own copies, which nothing reads.
  for (const shape of shapes) oc.BRepTools.Clean(shape);
  const linesOf = (list: readonly number[]): Polyline[] => list.flatMap((edge) => polylines.get(edge) ?? []);
  return triangles.map((mesh, position) => {
    const face = batch[position] ?? -1;
    const own = faceEdges[face] ?? [];
    const shape = shapes[position];
    const outlines = linesOf(own.filter((edge) => (edgeFaces[edge] ?? []).length > 1));
    const mended =
      shape &&
      isFarOff(mesh, tolerance) &&
      isTurned(oc, shape) &&
      faceMeshWithin(oc, shape, outlines, triangulate, tolerance);
    return [face, { ...(mended || mesh), tolerance, borders: linesOf(own) }];
  });
}

/** Lines that no triangles end at are drawn from their curves, which miss the vertices by a rounding. */
function joinLoose(polylines: ReadonlyMap<number, Polyline>, meshed: ReadonlySet<number>): void {
  const vertices = new VertexPositions();
  for (const [edge, line] of polylines) if (meshed.has(edge)) vertices.add(line);
  for (const [edge, line] of polylines) if (!meshed.has(edge)) vertices.join(line);
}
