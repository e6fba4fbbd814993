import { isDeleted, pinShape, unpinShape, withArena } from "#kernel/library/arena.ts";
import { DistinctShapes, numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { describeEdge } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { contains, edgesOf, explore, facesOf } from "#kernel/library/shapes.ts";

import type { TopologyIndex } from "./topology-index.ts";

/**
 * Numbers the faces and edges of a shape. The descriptions of edges that it shares with earlier indexes are taken over
 * from them. The index is pinned: whoever builds it disposes it.
 */
export function buildTopologyIndex(oc: Oc, shape: TopoDS_Shape, earlier: readonly TopologyIndex[] = []): TopologyIndex {
  const faces = new DistinctShapes<TopoDS_Face>(oc);
  const edges = new DistinctShapes<TopoDS_Edge>(oc);
  const faceEdges: number[][] = [];
  const edgeFaces: number[][] = [];
  const seams = new Set<number>();
  const addEdge = (raw: TopoDS_Shape): number => edges.add(raw, () => oc.TopoDS.Edge(raw));

  return withArena(() => {
    // The edges of faces come in the right order by themselves; free ones may stand before them.
    if (contains(oc, shape, "TopAbs_EDGE", "TopAbs_FACE")) {
      for (const rawEdge of explore(oc, shape, "TopAbs_EDGE")) edgeFaces[addEdge(rawEdge)] = [];
    }
    for (const rawFace of explore(oc, shape, "TopAbs_FACE")) {
      const face = faces.add(rawFace, () => oc.TopoDS.Face(rawFace));
      if (face < faceEdges.length) continue;
      const bounding = new Set<number>();
      for (const rawEdge of explore(oc, rawFace, "TopAbs_EDGE")) {
        const edge = addEdge(rawEdge);
        if (bounding.has(edge)) seams.add(edge);
        bounding.add(edge);
      }
      faceEdges.push([...bounding]);
      for (const edge of bounding) (edgeFaces[edge] ??= []).push(face);
    }

    const edgeGeoms = edges.items.map((edge) => knownGeometry(edge, earlier) ?? describeEdge(oc, edge));
    return { ...pinnedParts(faces, edges), faceEdges, edgeFaces, seams, edgeGeoms };
  });
}

/** The same for a copy of a shape, whose faces and edges have the same order. */
export function indexOfCopy(oc: Oc, copy: TopoDS_Shape, original: TopologyIndex): TopologyIndex {
  return withArena(() => {
    const [faces, edges] = [numberedShapes(oc, facesOf(oc, copy)), numberedShapes(oc, edgesOf(oc, copy))];
    return { ...original, ...pinnedParts(faces, edges) };
  });
}

function pinnedParts(faces: DistinctShapes<TopoDS_Face>, edges: DistinctShapes<TopoDS_Edge>) {
  const handles = [...faces.items, ...edges.items];
  for (const handle of handles) pinShape(handle);
  return {
    faces: faces.items,
    edges: edges.items,
    faceIndexOf: (face: TopoDS_Shape) => faces.indexOf(face),
    edgeIndexOf: (edge: TopoDS_Shape) => edges.indexOf(edge),
    dispose(): void {
      for (const handle of handles) {
        unpinShape(handle);
        if (!isDeleted(handle)) handle.delete();
      }
    },
  };
}

function knownGeometry(edge: TopoDS_Edge, earlier: readonly TopologyIndex[]) {
  for (const index of earlier) {
    const position = index.edgeIndexOf(edge);
    if (position >= 0) return index.edgeGeoms[position];
  }
  return undefined;
}
