import type { BRepAdaptor_Surface } from "replicad-opencascadejs";

import { vecCross, vecNormalize, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { writeTriples } from "#kernel/protocol/write-triples.ts";

import type { Triangles } from "./face-mesh.ts";

/** A point of a surface, and where it looks. */
export interface SurfaceNode {
  readonly point: Vec3;
  readonly normal: Vec3;
}

/** 1, or −1 for a face that looks against the normal of its surface. */
export const senseOf = (face: TopoDS_Face): number => (face.Orientation() === "TopAbs_REVERSED" ? -1 : 1);

/** Reads the surface at its parameters. */
export function surfaceNodes(
  oc: Oc,
  surface: BRepAdaptor_Surface,
  sense: number,
): (u: number, v: number) => SurfaceNode {
  const [point, alongU, alongV] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
  return (u, v) => {
    surface.D1(u, v, point, alongU, alongV);
    return { point: toVec3(point), normal: vecScale(vecNormalize(vecCross(toVec3(alongU), toVec3(alongV))), sense) };
  };
}

/** Takes shares of both parameter ranges. */
export type Surface = (u: number, v: number) => SurfaceNode;

export function surfaceOf(oc: Oc, adaptor: BRepAdaptor_Surface, sense: number): Surface {
  const [u0, u1, v0, v1] = [
    adaptor.FirstUParameter(),
    adaptor.LastUParameter(),
    adaptor.FirstVParameter(),
    adaptor.LastVParameter(),
  ];
  const at = surfaceNodes(oc, adaptor, sense);
  return (u, v) => at(u0 + u * (u1 - u0), v0 + v * (v1 - v0));
}

/** Its borders, counter-clockwise round the parameters. */
export const sidesOf = (surface: Surface): readonly ((share: number) => SurfaceNode)[] => [
  (share) => surface(share, 0),
  (share) => surface(1, share),
  (share) => surface(1 - share, 1),
  (share) => surface(0, 1 - share),
];

/** The triangles run anticlockwise round the normal of the surface. */
export function meshOfNodes(nodes: readonly SurfaceNode[], triangles: readonly Vec3[], sense: number): Triangles {
  const facing = sense > 0 ? triangles : triangles.map(([a, b, c]): Vec3 => [a, c, b]);
  return {
    positions: writeTriples(
      new Float32Array(3 * nodes.length),
      nodes.map(({ point }) => point),
    ),
    normals: writeTriples(
      new Float32Array(3 * nodes.length),
      nodes.map(({ normal }) => normal),
    ),
    indices: writeTriples(new Uint32Array(3 * facing.length), facing),
  };
}
