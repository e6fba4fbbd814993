/*
 * Turns each requested body into an index of its faces and edges, along with its volume, its
 * bounds and the time spent. The curves are described first, since the area of a flat face is
 * summed from them. The faces follow, and reading their wires also notes for each edge how a face
 * lies beside it. The edges are put together last, because their convexity is judged from those
 * notes. Loops point to edges, and edges to faces, by index in the body's topology.
 */
import { vecDistance, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { withArena } from "#kernel/library/arena.ts";
import { curveEnds, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceArea } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import type { BrepBodyIndex, BrepEdgeEntry, BrepFaceEntry, BrepLoop } from "#kernel/protocol/brep-index.ts";
import type { RebuiltModel } from "#kernel/session/model-operations.ts";

import { queriedBody } from "../queried-body.ts";

import { describeSurface } from "./describe-surface.ts";
import { convexityOf, edgeSideFrame, type EdgeSide } from "./edge-sides.ts";
import { planarArea } from "./planar-area.ts";

export const brepIndex = (model: RebuiltModel, bodyIds: readonly string[]): readonly BrepBodyIndex[] =>
  bodyIds.map((bodyId) => withArena(() => buildBrepIndex(model.context, queriedBody(model, bodyId))));

function buildBrepIndex(context: KernelContext, body: BodyRecord): BrepBodyIndex {
  const start = performance.now();
  const { oc } = context;
  const topology = context.topologyOf(body.shape);
  // One list per edge, filled by loopsOf as a side effect. The faces must be done before it is
  // read: until then each edge would count as free.
  const sides = topology.edges.map((): EdgeSide[] => []);

  const loopsOf = (face: TopoDS_Face): readonly BrepLoop[] => {
    const outerWire = unlessItFails(context, () => oc.BRepTools.OuterWire(face));
    const loops = [...explore(oc, face, "TopAbs_WIRE")].map((wire) => {
      // An edge the topology doesn't know has a negative index. Dropping it here keeps edges and
      // reversed parallel and their indices usable.
      const uses = [...explore(oc, wire, "TopAbs_EDGE")].filter((edge) => topology.edgeIndexOf(edge) >= 0);
      for (const edge of uses) {
        // A seam runs twice through the wire of its one face and so adds two sides. An edge
        // without a frame adds none.
        const side = unlessItFails(context, () => edgeSideFrame(oc, oc.TopoDS.Edge(edge), face));
        if (side) sides[topology.edgeIndexOf(edge)]?.push(side);
      }
      return {
        edges: uses.map((edge) => topology.edgeIndexOf(edge)),
        reversed: uses.map((edge) => edge.Orientation() === "TopAbs_REVERSED"),
        outer: outerWire?.IsSame(wire) ?? false,
      };
    });
    // True counts as 1, so the outer loop comes first. If no outer wire was found, the order stays
    // as explored.
    return loops.toSorted((a, b) => Number(b.outer) - Number(a.outer));
  };

  const curves = topology.edges.map((edge, index) => {
    const geometry = topology.edgeGeoms[index];
    return geometry && describeCurve(oc, edge, geometry);
  });
  const faces = body.faces.flatMap((record, index): BrepFaceEntry[] => {
    const face = topology.faces[index];
    if (!face) return [];
    const { key, centroid, normal } = record;
    const loops = loopsOf(face);
    // The area in the record is rough; recognition tells shapes by their areas.
    const area =
      (normal && planarArea(loops, normal, (edge) => curves[edge])) ??
      unlessItFails(context, () => faceArea(oc, face)) ??
      record.area;
    // The second argument limits the surface to the face's own parameters, so uSpan tells how far
    // the face reaches: π for half a cylinder, 2π for a whole one.
    const adaptor = new oc.BRepAdaptor_Surface(face, true);
    const uSpan = adaptor.LastUParameter() - adaptor.FirstUParameter();
    const surface = unlessItFails(context, () => describeSurface(oc, face, record)) ?? { surface: "other" };
    return [{ index, key, area, centroid, uSpan, loops, ...surface }];
  });
  const keys = context.edgeKeysOf(body);
  const edges = curves.flatMap((curve, index): BrepEdgeEntry[] => {
    // The set names a face once even if it lies on both sides of the edge; by that count
    // convexityOf tells a seam.
    const beside = [...new Set(topology.edgeFaces[index])];
    const meeting = convexityOf(sides[index] ?? [], beside.length);
    return curve ? [{ index, key: keys[index] ?? "", ...curve, faces: beside, ...meeting }] : [];
  });
  const [min, max] = context.boundsOf(body.shape);
  return {
    bodyId: body.id,
    volume: context.volumeOf(body.shape),
    min,
    max,
    faces,
    edges,
    ms: performance.now() - start,
  };
}

function describeCurve(oc: Oc, edge: TopoDS_Edge, { curve, midpoint: mid, length }: EdgeGeometry) {
  const [start, end] = curveEnds(oc, edge);
  // A full circle ends where it starts. Lines are exempt, as a tiny one would pass the same test.
  const plain = { curve, start, end, mid, length, closed: curve !== "line" && vecDistance(start, end) < 1e-7 };
  if (curve === "line") return { ...plain, dir: vecNormalize(vecSub(end, start)) };
  if (curve !== "circle") return plain;
  const circle = new oc.BRepAdaptor_Curve(edge).Circle();
  return {
    ...plain,
    circle: { center: toVec3(circle.Location()), axis: toVec3(circle.Axis().Direction()), radius: circle.Radius() },
  };
}
