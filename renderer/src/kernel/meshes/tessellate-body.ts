/*
 * Builds what a body shows: one triangle mesh, a record for each face with its range of triangles,
 * and a record for each edge with its polyline. The window's path looks faces up in the cache, has
 * meshFaces make what is lacking, stores what the cache did not hold for that very face, and then
 * passes all of it through wholeMesh. Export shares the meshing and wholeMesh but neither reads
 * nor fills the cache. One face index runs through the body's faces, the topology, the meshes and
 * the triangles, so these lists must keep the same order.
 */
import { shareBuffer } from "#foundation/basics/bytes/share-buffer.ts";
import type { BodyMesh, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { Triangulate } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { ShapeMeasures, Timed } from "#kernel/measures/shape-measures.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { shownNames } from "#kernel/naming/copy-marks.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import type { BodyGeometry } from "./body-geometry.ts";
import type { FaceLook, FaceMeshCache } from "./face-mesh-cache.ts";
import type { FaceMesh } from "./face-mesh.ts";
import { affordableTolerance, type MeshTolerance } from "./mesh-tolerance.ts";
import type { Polyline } from "./polyline.ts";
import { tessellateFaces, type FaceMeshes } from "./tessellate-faces.ts";
import { wholeMesh, type MendingServices } from "./whole-mesh.ts";

/** What it takes to turn the shape of a body into what the window shows. */
export interface TessellationServices {
  readonly oc: Oc;
  readonly triangulate: Triangulate;
  readonly topologyOf: (shape: TopoDS_Shape) => TopologyIndex;
  readonly edgeKeysOf: (body: BodyRecord) => readonly string[];
  readonly measures: ShapeMeasures;
  readonly timed: Timed;
}

export interface TessellatedBody {
  readonly geometry: Omit<BodyGeometry, "valid">;
  /** At least as fine as was asked. */
  readonly tolerance: MeshTolerance;
  /** How many of the faces were not known. */
  readonly facesMeshed: number;
  /** Whether it has faces of a shape that was meshed before. */
  readonly sharesFaces: boolean;
}

export function tessellateBody(
  services: TessellationServices,
  cache: FaceMeshCache,
  body: BodyRecord,
  asked: MeshTolerance,
  meshId: string,
): TessellatedBody {
  const { shape, faces } = body;
  const topology = services.topologyOf(shape);
  const lookOf = (record: FaceRecord, index: number): FaceLook => ({
    record,
    edges: (topology.faceEdges[index] ?? []).flatMap((edge) => topology.edgeGeoms[edge] ?? []),
  });
  // Found for this very face; kept apart from the alike ones below, since storing and sharesFaces
  // depend on the difference.
  const own = topology.faces.map((face) => cache.find(face));
  const known = faces.map((record, index) => {
    const face = topology.faces[index];
    return own[index] ?? (face && cache.findAlike(face, lookOf(record, index)));
  });
  // The tolerance that comes back may be finer than the asked one, so that known meshes can be
  // kept; from here on only that one counts.
  const { meshes, polylines, tolerance } = meshFaces(services, body, known, asked);
  for (const [index, record] of faces.entries()) {
    const [face, mesh] = [topology.faces[index], meshes[index]];
    // Compared by identity: a mesh borrowed from an alike face is stored under this face too, and
    // so is one that replaces an own mesh of another tolerance.
    if (face && mesh && mesh !== own[index]) cache.store(face, mesh, lookOf(record, index));
  }
  // Needed before the faces are described: their ranges are counted in this mesh, not in the
  // separate ones.
  const triangles = wholeMesh(mendingOf(services), body, { meshes, tolerance });
  const [min, max] = services.measures.boundsOf(shape);
  const geometry = {
    meshId,
    min,
    max,
    volume: services.measures.volumeOf(shape),
    mesh: triangles,
    faces: resultFaces(topology, faces, triangles),
    edges: resultEdges(topology, services.edgeKeysOf(body), polylines),
  };
  // A known mesh that had to be made again is a new object, so it counts as meshed. A mesh taken
  // from an alike face counts neither as meshed nor as shared.
  return {
    geometry,
    tolerance,
    facesMeshed: meshes.filter((mesh, index) => mesh !== known[index]).length,
    sharesFaces: meshes.some((mesh, index) => mesh === own[index]),
  };
}

/** The mesh of a body at a tolerance of its own, for a file; the meshes that the window shows stay as they are. */
export function meshForExport(services: TessellationServices, body: BodyRecord, tolerance: MeshTolerance): BodyMesh {
  const affordable = affordableTolerance(tolerance, services.measures.diagonalOf(body.shape));
  // With no known meshes every face is made anew, and no earlier tolerance can take the place of
  // this one.
  return wholeMesh(mendingOf(services), body, meshFaces(services, body, [], affordable));
}

const mendingOf = ({ measures, ...services }: TessellationServices): MendingServices => ({
  ...services,
  isClosed: (shape) => measures.isSolid(shape, "closure"),
});

function meshFaces(
  { oc, triangulate, topologyOf, timed }: TessellationServices,
  { shape, faces }: BodyRecord,
  known: readonly (FaceMesh | undefined)[],
  asked: MeshTolerance,
): FaceMeshes {
  const topology = topologyOf(shape);
  return timed("mesh", () => withArena(() => tessellateFaces(oc, triangulate, topology, faces, known, asked)));
}

function resultFaces(
  topology: TopologyIndex,
  faces: readonly FaceRecord[],
  { triangleFaces }: BodyMesh,
): readonly ResultFace[] {
  // Ranges come from counts alone, which holds only while the triangles lie grouped by face in the
  // order of the faces. Counts of 2, 0 and 3 give starts of 0, 0 and 2.
  const triangleCounts = new Uint32Array(faces.length);
  for (const face of triangleFaces) triangleCounts[face] = (triangleCounts[face] ?? 0) + 1;
  let end = 0;
  const names = shownNames(faces);
  return faces.map(({ key, aliases, surface, normal, centroid, area }, index) => {
    const triangleCount = triangleCounts[index] ?? 0;
    // A face without triangles starts at 0, not at the running end, and leaves that end where it
    // was.
    const triangleStart = triangleCount > 0 ? end : 0;
    end += triangleCount;
    return {
      ...(names[index] ?? { key, aliases }),
      surface,
      normal,
      centroid,
      area,
      triangleStart,
      triangleCount,
      edgeIndices: topology.faceEdges[index] ?? [],
      adjacentFaces: adjacentFaceIndices(topology, index).length,
    };
  });
}

function resultEdges(
  { edgeFaces, edgeGeoms }: TopologyIndex,
  keys: readonly string[],
  polylines: readonly Polyline[],
): readonly ResultEdge[] {
  const segments = shareBuffer(polylines);
  // Keys, neighbouring faces and polylines are matched to an edge by position alone.
  return edgeGeoms.map((geometry, index) => ({
    key: keys[index] ?? "",
    faceIndices: edgeFaces[index] ?? [],
    ...geometry,
    segments: segments[index] ?? new Float32Array(),
  }));
}
