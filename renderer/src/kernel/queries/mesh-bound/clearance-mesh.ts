import { vecAcross, vecCross, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxOfParts, type Box3 } from "#foundation/geometry/box3.ts";
import { cornersOf, pointOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { Triangle } from "#foundation/geometry/triangles/triangle-distance.ts";
import {
  boxedTriangles,
  buildTriangleTree,
  type BoxedTriangle,
  type TriangleTree,
} from "#foundation/geometry/triangles/triangle-tree.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import type { SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";

/** A triangle that stands for a piece of a face. */
export interface Facet extends BoxedTriangle {
  readonly normal: Vec3;
  readonly area: number;
  readonly face: number;
  /** How far the face may be from it; 0 for planes. */
  readonly dev: number;
}

export interface FacetNode extends TriangleTree<Facet> {
  readonly children: readonly FacetNode[];
  /** The largest below it. */
  readonly dev: number;
  /** One of its facets, when all belong to the same flat face. */
  readonly flat: Facet | null;
}

export interface ClearanceMesh {
  readonly root: FacetNode;
  readonly faces: ReadonlyMap<number, { readonly facets: readonly Facet[]; readonly box: Box3 }>;
}

/** `tolerance` is the one that the mesh was made with. */
export function buildClearanceMesh(mesh: BodyMesh, surfaces: readonly SurfaceKind[], tolerance: number): ClearanceMesh {
  const normals = { positions: mesh.normals, indices: mesh.indices };
  const normalsOf = (triangle: number): Triangle => {
    const [a, b, c] = cornersOf(mesh, triangle);
    return [pointOf(normals, a), pointOf(normals, b), pointOf(normals, c)];
  };
  const facets = boxedTriangles(mesh)
    .map(({ corners, box }, triangle): Facet => {
      const cross = vecCross(vecSub(corners[1], corners[0]), vecSub(corners[2], corners[0]));
      const length = Math.sqrt(vecDot(cross, cross));
      const face = mesh.triangleFaces[triangle] ?? -1;
      const surface = surfaces[face] ?? "other";
      const curved =
        surface === "other" || surface === "plane"
          ? Infinity
          : 3 * triangleSagitta(corners, normalsOf(triangle)) + 1e-5;
      const dev = surface === "plane" ? 0 : Math.min(2 * tolerance, curved);
      return { corners, box, normal: vecScale(cross, 1 / length), area: length / 2, face, dev };
    })
    .filter(({ area }) => area > 0);
  return meshOfFacets(facets);
}

export function meshOfFacets(facets: readonly Facet[]): ClearanceMesh {
  const byFace = new Map<number, Facet[]>();
  for (const facet of facets) if (!byFace.get(facet.face)?.push(facet)) byFace.set(facet.face, [facet]);
  const faces = [...byFace].map(([face, own]) => [face, { facets: own, box: boxOfParts(own) }] as const);
  return { root: withDeviations(buildTriangleTree(facets)), faces: new Map(faces) };
}

function withDeviations({ box, items, children: plain }: TriangleTree<Facet>): FacetNode {
  const children = plain.map(withDeviations);
  const [left, right] = children;
  const dev = left && right ? Math.max(left.dev, right.dev) : items.reduce((most, item) => Math.max(most, item.dev), 0);
  const first = dev > 0 ? null : (left?.flat ?? items[0] ?? null);
  const isFlat = first && (right ? right.flat?.face === first.face : items.every(({ face }) => face === first.face));
  return { box, items, children, dev, flat: isFlat ? first : null };
}

/** How far an arc with the normals of its ends bulges over a side. */
function sagitta(side: Vec3, first: Vec3, second: Vec3): number {
  if (vecDot(first, first) < 0.5 || vecDot(second, second) < 0.5) return Infinity;
  const across = vecAcross(second, first);
  const sine = Math.sqrt(vecDot(across, across));
  if (sine < 1e-12) return 0;
  const width = Math.sqrt(vecDot(side, first) ** 2 + (vecDot(side, across) / sine) ** 2);
  return (width / 2) * Math.tan(Math.min(Math.atan2(sine, vecDot(first, second)), 3) / 4);
}

function triangleSagitta([p, q, r]: Triangle, [atP, atQ, atR]: Triangle): number {
  return Math.max(sagitta(vecSub(q, p), atP, atQ), sagitta(vecSub(r, q), atQ, atR), sagitta(vecSub(p, r), atR, atP));
}
