import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  areaVector,
  cornersOf,
  normalOf,
  pointOf,
  sidesOf,
  triangleCount,
  type IndexedMesh,
} from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { PlanarRegion } from "#foundation/geometry/triangles/planar-regions.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { Oc, TopoDS_Shape, TopoDS_Vertex, TopoDS_Wire } from "#kernel/library/oc.ts";

type Loop = readonly number[];

const LIBRARY_PRECISION = 1e-7;
const TOLERANCE_MARGIN = 1.5;

/**
 * A solid of flat faces, one for each region or else for each triangle. The faces share their edges and vertices from
 * the start, so nothing is sewn. Unchecked.
 */
export function buildMeshSolidFaces(
  oc: Oc,
  mesh: IndexedMesh,
  regions: readonly PlanarRegion[] | null,
): { readonly solid: TopoDS_Shape; readonly faces: number } {
  const builder = new oc.TopoDS_Builder();
  const edgeOf = sharedEdges(oc, mesh, vertexTolerances(mesh, regions ?? []));
  const shell = new oc.TopoDS_Shell();
  builder.MakeShell(shell);
  let faces = 0;

  function wireOf(edges: readonly TopoDS_Shape[]): TopoDS_Wire {
    const wire = new oc.TopoDS_Wire();
    builder.MakeWire(wire);
    for (const edge of edges) builder.Add(wire, edge);
    wire.Closed(true);
    return wire;
  }

  function addFace(loops: readonly Loop[], normal: Vec3): boolean {
    const areaOf = (loop: Loop): number => vecDot(areaVector(mesh, loop), normal);
    const [outer, ...holes] = loops.toSorted((a, b) => areaOf(b) - areaOf(a));
    if (!outer || !(areaOf(outer) > 0)) return false;
    const edgesOf = (loop: Loop) => sidesOf(loop).map(([from, to]) => edgeOf(from, to));
    const [outerEdges, holeEdges] = [edgesOf(outer), holes.map(edgesOf)];
    return withArena(() => {
      const plane = new oc.gp_Pln(new oc.gp_Pnt(...anchorOf(mesh, loops)), new oc.gp_Dir(...normal));
      // The loops run the right way round, so the library needn't find out what is inside.
      const maker = new oc.BRepBuilderAPI_MakeFace(plane, wireOf(outerEdges), false);
      for (const edges of holeEdges) maker.Add(wireOf(edges));
      if (!maker.IsDone()) return false;
      builder.Add(shell, maker.Face());
      faces += 1;
      return true;
    });
  }

  function addTriangle(triangle: number): void {
    if (addFace([cornersOf(mesh, triangle)], normalOf(mesh, triangle))) return;
    throw new Error("A mesh triangle could not be made into a face");
  }

  if (!regions) for (let triangle = 0; triangle < triangleCount(mesh); triangle++) addTriangle(triangle);
  for (const { triangles, loops, normal } of regions ?? []) {
    if (triangles.length === 1 || !loops || !addFace(loops, normal)) triangles.forEach(addTriangle);
  }
  shell.Closed(true);
  const maker = new oc.BRepBuilderAPI_MakeSolid();
  maker.Add(shell);
  if (!maker.IsDone()) throw new Error("The faces do not close into a solid");
  return { solid: maker.Solid(), faces };
}

/** The point through which the plane of a face is laid. */
const anchorOf = (mesh: IndexedMesh, loops: readonly Loop[]): Vec3 => pointOf(mesh, loops[0]?.[0] ?? 0);

/** In single precision the corners of a slanted face lie beside its plane, by more than the library allows by itself. */
function vertexTolerances(mesh: IndexedMesh, regions: readonly PlanarRegion[]): Float64Array {
  const tolerances = new Float64Array(mesh.positions.length / 3).fill(LIBRARY_PRECISION);
  for (const { loops, normal } of regions) {
    const anchor = anchorOf(mesh, loops ?? []);
    for (const vertex of loops?.flat() ?? []) {
      const beside = Math.abs(vecDot(vecSub(pointOf(mesh, vertex), anchor), normal));
      tolerances[vertex] = Math.max(tolerances[vertex] ?? 0, TOLERANCE_MARGIN * beside);
    }
  }
  return tolerances;
}

/** The makers give what they make the library's precision as its tolerance; this build has no other way to set one. */
function withTolerance<Made>(oc: Oc, tolerance: number, make: () => Made): Made {
  oc.BRepLib.Precision(tolerance);
  try {
    return make();
  } finally {
    oc.BRepLib.Precision(LIBRARY_PRECISION);
  }
}

/** Makes each vertex and each edge once. */
function sharedEdges(oc: Oc, mesh: IndexedMesh, tolerances: Float64Array): (from: number, to: number) => TopoDS_Shape {
  const vertexCount = mesh.positions.length / 3;
  const vertices = new Map<number, TopoDS_Vertex>();
  const edges = new Map<number, TopoDS_Shape>();

  function vertexOf(number: number): TopoDS_Vertex {
    const known = vertices.get(number);
    if (known) return known;
    const vertex = new oc.BRepBuilderAPI_MakeVertex(new oc.gp_Pnt(...pointOf(mesh, number))).Vertex();
    vertices.set(number, vertex);
    return vertex;
  }

  /** Null when the edge is shorter than its tolerance. */
  function edgeBetween(start: TopoDS_Vertex, end: TopoDS_Vertex, tolerance: number): TopoDS_Shape | null {
    const maker = withTolerance(oc, tolerance, () => new oc.BRepBuilderAPI_MakeEdge(start, end));
    const edge = maker.IsDone() ? maker.Edge() : null;
    maker.delete();
    return edge;
  }

  return (from, to) => {
    const known = edges.get(from * vertexCount + to) ?? edges.get(to * vertexCount + from)?.Reversed();
    if (known) return known;
    const [start, end] = [vertexOf(from), vertexOf(to)];
    // The vertices take on the tolerances of their edges.
    const tolerance = Math.max(tolerances[from] ?? 0, tolerances[to] ?? 0);
    const edge = edgeBetween(start, end, tolerance) ?? edgeBetween(start, end, LIBRARY_PRECISION);
    if (!edge) throw new Error("A mesh edge is too short for the kernel");
    edges.set(from * vertexCount + to, edge);
    return edge;
  };
}
