import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc } from "#kernel/library/oc.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { drawEdges, extractEdgeMesh, extractMesh } from "./extract-mesh.ts";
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
  topology: TopologyIndex,
  batch: readonly number[],
  tolerance: MeshTolerance,
  triangulate: Triangulate,
): readonly (readonly [face: number, mesh: FaceMesh])[] {
  if (batch.length === 0) return [];
  const { faces, faceEdges, edgeFaces } = topology;
  const shapes = batch.flatMap((face) => faces[face] ?? []);
  const triangles = extractMesh(oc, shapes, tolerance).map((mesh, position) => {
    const shape = shapes[position];
    return shape ? refineMesh(oc, shape, mesh, tolerance) : mesh;
  });
  const meshed = batch.filter((_, position) => triangles[position]?.indices.length !== 0);
  const polylines = polylinesAround(oc, topology, { batch, meshed }, tolerance);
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

/**
 * The polylines of all edges of these faces, by the edge's number. Asked together with a face that it left out, the
 * library would mesh all once more, from ever more points and for many seconds.
 */
function polylinesAround(
  oc: Oc,
  { faces, edges, faceEdges }: TopologyIndex,
  { batch, meshed }: { readonly batch: readonly number[]; readonly meshed: readonly number[] },
  tolerance: MeshTolerance,
): ReadonlyMap<number, Polyline> {
  const around = (list: readonly number[]) => [...new Set(list.flatMap((face) => faceEdges[face] ?? []))];
  const shapesOf = (numbers: readonly number[]) => numbers.flatMap((edge) => edges[edge] ?? []);
  const bounding = around(meshed);
  const triangulated = meshed.flatMap((face) => faces[face] ?? []);
  const lines = extractEdgeMesh(oc, shapesOf(bounding), triangulated, tolerance);
  const polylines = new Map(lines.map((line, position) => [bounding[position] ?? -1, line]));
  const loose = around(batch).filter((edge) => !polylines.has(edge));
  if (loose.length === 0) return polylines;
  const vertices = new VertexPositions();
  for (const line of lines) vertices.add(line);
  for (const [position, line] of drawEdges(oc, shapesOf(loose), tolerance).entries()) {
    vertices.join(line);
    polylines.set(loose[position] ?? -1, line);
  }
  return polylines;
}
