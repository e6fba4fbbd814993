import { distanceToSegment, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { triplesOf } from "#kernel/protocol/write-triples.ts";

import type { Triangles } from "./face-mesh.ts";
import type { MeshTolerance } from "./mesh-tolerance.ts";
import { splitInnerEdges } from "./split-inner-edges.ts";
import { meshOfNodes, senseOf, surfaceNodes, type SurfaceNode } from "./surface-node.ts";
import { withoutCollapsed } from "./without-collapsed.ts";

interface Node extends SurfaceNode {
  readonly number: number;
  /** On the surface: the border of a face may run a little beside it. */
  readonly place: Vec3;
  readonly u: number;
  readonly v: number;
}

/** How many tolerances a mesh may be off. */
const FAR_OFF = 3;

/**
 * Cuts the triangles that the library has just left on a face until they are near enough to it: on the inner wall of a
 * hollowed vase with a rounded foot it gives up long before. Other meshes stay as they are.
 */
export function refineMesh(oc: Oc, face: TopoDS_Face, mesh: Triangles, { linear }: MeshTolerance): Triangles {
  const { length } = mesh.indices;
  const own = length > 0 ? oc.BRep_Tool.Triangulation(face, new oc.TopLoc_Location(), 0) : null;
  if (!own || own.Deflection() <= FAR_OFF * linear || 3 * own.NbNodes() !== mesh.positions.length) return mesh;

  const at = surfaceNodes(oc, new oc.BRepAdaptor_Surface(face, false), senseOf(face));
  const normals = triplesOf(mesh.normals);
  const corners = triplesOf(mesh.positions).map((point, number): Node => {
    const parameters = own.UVNode(number + 1);
    const [u, v] = [parameters.X(), parameters.Y()];
    return { number, u, v, point, place: at(u, v).point, normal: normals[number] ?? point };
  });
  const middles = new Map<string, { readonly node: Node; readonly off: number }>();
  const middleOf = (a: Node, b: Node) => {
    const name = a.number < b.number ? `${a.number} ${b.number}` : `${b.number} ${a.number}`;
    const known = middles.get(name);
    if (known) return known;
    const [u, v] = [(a.u + b.u) / 2, (a.v + b.v) / 2];
    const { point, normal } = at(u, v);
    const node = { number: corners.length + middles.size, u, v, point, place: point, normal };
    // The middle of the parameters may lie further along than that of the chord, which harms nothing.
    const middle = { node, off: distanceToSegment(point, a.place, b.place) };
    middles.set(name, middle);
    return middle;
  };
  const coarse = triplesOf(mesh.indices);
  const offBorder = borderEdges(coarse).map(([from, to]) => {
    const [a, b] = [corners[from], corners[to]];
    return a && b ? middleOf(a, b).off : 0;
  });
  // Nearer than its border, a face would only get dents along it.
  const near = offBorder.reduce((most, off) => Math.max(most, off), linear);
  const { nodes, triangles } = splitInnerEdges(corners, coarse, {
    lengthOf: (a, b) => middleOf(a, b).off / near,
    midpoint: (a, b) => middleOf(a, b).node,
  });
  // They face outwards already. Where the surface is folded tight, the middles of two edges can be one point.
  return withoutCollapsed(meshOfNodes(nodes, triangles, 1));
}

/** Those that belong to one triangle alone. */
function borderEdges(triangles: readonly Vec3[]): readonly (readonly [from: number, to: number])[] {
  const open = new Map<string, readonly [number, number]>();
  for (const [a, b, c] of triangles) {
    for (const [from, to] of [
      [a, b],
      [b, c],
      [c, a],
    ] as const) {
      if (!open.delete(`${to} ${from}`)) open.set(`${from} ${to}`, [from, to]);
    }
  }
  return [...open.values()];
}
