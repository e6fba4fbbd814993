import { vecAcross, vecCross, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxOfParts, type Box3 } from "#foundation/geometry/box3.ts";
import { triangleCount, triangleOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { Triangle } from "#foundation/geometry/triangles/triangle-distance.ts";
import { boxOfNode, buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/triangle-tree.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";
import type { SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";

/** A triangle that stands for a piece of a face. */
export interface Facet {
  readonly corners: Triangle;
  readonly box: Box3;
  readonly normal: Vec3;
  readonly area: number;
  readonly face: number;
  /** How far the face may be from it; 0 for planes. */
  readonly dev: number;
}

/** A node of the tree with what is known of its facets. Only leaves hold them. */
export interface FacetNode {
  readonly box: Box3;
  readonly items: readonly Facet[];
  readonly children: readonly FacetNode[];
  /** The largest below it. */
  readonly dev: number;
  /** One of its facets, when all belong to the same flat face. */
  readonly flat: Facet | null;
}

export interface ClearanceMesh {
  readonly tree: TriangleTree;
  readonly root: FacetNode;
  readonly faces: ReadonlyMap<number, { readonly facets: readonly Facet[]; readonly box: Box3 }>;
}

/** `tolerance` is the one that the mesh was made with. */
export function buildClearanceMesh(mesh: BodyMesh, surfaces: readonly SurfaceKind[], tolerance: number): ClearanceMesh {
  const normals = { positions: mesh.normals, indices: mesh.indices };
  const facets = Array.from({ length: triangleCount(mesh) }, (_, triangle): Facet => {
    const corners = triangleOf(mesh, triangle);
    const cross = vecCross(vecSub(corners[1], corners[0]), vecSub(corners[2], corners[0]));
    const length = Math.sqrt(vecDot(cross, cross));
    const face = mesh.triangleFaces[triangle] ?? -1;
    const surface = surfaces[face] ?? "other";
    const curved =
      surface === "other" || surface === "plane"
        ? Infinity
        : 3 * triangleSagitta(corners, triangleOf(normals, triangle)) + 1e-5;
    const dev = surface === "plane" ? 0 : Math.min(2 * tolerance, curved);
    return { corners, box: boxAround(corners), normal: vecScale(cross, 1 / length), area: length / 2, face, dev };
  }).filter(({ area }) => area > 0);
  return meshOfFacets(facets);
}

export function meshOfFacets(facets: readonly Facet[]): ClearanceMesh {
  const byFace = new Map<number, Facet[]>();
  for (const facet of facets) if (!byFace.get(facet.face)?.push(facet)) byFace.set(facet.face, [facet]);
  const faces = [...byFace].map(([face, own]) => [face, { facets: own, box: boxOfParts(own) }] as const);
  const positions = new Float64Array(9 * facets.length);
  for (const [at, { corners }] of facets.entries()) {
    for (const [corner, point] of corners.entries()) positions.set(point, 9 * at + 3 * corner);
  }
  const tree = buildTriangleTree({ positions, indices: new Uint32Array(3 * facets.length).map((_, at) => at) });
  return { tree, root: facetNode(tree, facets, 0), faces: new Map(faces) };
}

function facetNode(tree: TriangleTree, facets: readonly Facet[], node: number): FacetNode {
  if (facets.length === 0) return { box: boxAround([]), items: [], children: [], dev: 0, flat: null };
  const [start, count] = [tree.first[node] ?? 0, tree.count[node] ?? 0];
  const items = [...tree.triangleIds.subarray(start, start + count)].flatMap((id) => facets[id] ?? []);
  const children = count > 0 ? [] : [facetNode(tree, facets, start), facetNode(tree, facets, start + 1)];
  const [left, right] = children;
  const dev = left && right ? Math.max(left.dev, right.dev) : items.reduce((most, item) => Math.max(most, item.dev), 0);
  const first = dev > 0 ? null : (left?.flat ?? items[0] ?? null);
  const isFlat = first && (right ? right.flat?.face === first.face : items.every(({ face }) => face === first.face));
  return { box: boxOfNode(tree, node), items, children, dev, flat: isFlat ? first : null };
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
