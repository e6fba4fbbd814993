import { boxAround, type Box3 } from "#foundation/geometry/box3.ts";
import { boxOfNode, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";

import type { Facet, Facets } from "./facets.ts";

/** What holds for all facets below a node. */
export interface NodeMarks {
  /** The largest. */
  readonly devs: Float64Array;
  /** The number of the flat face to which all belong, or -1. */
  readonly flatFaces: Int32Array;
}

/** From the last node to the first, since children come after their parent. */
export function marksOf({ first, count, triangleIds }: TriangleTree, facets: Facets): NodeMarks {
  const devs = new Float64Array(first.length);
  const flatFaces = new Int32Array(first.length);
  for (let node = first.length - 1; node >= 0; node--) {
    const start = first[node] ?? 0;
    const triangles = count[node] ?? 0;
    const isLeaf = triangles > 0;
    const firstPart = isLeaf ? (triangleIds[start] ?? 0) : start;
    let dev = 0;
    let face = (isLeaf ? facets.faces : flatFaces)[firstPart] ?? -1;
    for (let at = start; at < start + (isLeaf ? triangles : 2); at++) {
      const part = isLeaf ? (triangleIds[at] ?? 0) : at;
      dev = Math.max(dev, (isLeaf ? facets.devs : devs)[part] ?? 0);
      if ((isLeaf ? facets.faces : flatFaces)[part] !== face) face = -1;
    }
    devs[node] = dev;
    flatFaces[node] = dev === 0 ? face : -1;
  }
  return { devs, flatFaces };
}

/** A node of the tree with what is known of its facets. Only leaves hold them. */
export class FacetNode {
  readonly box: Box3;
  /** The largest below it. */
  readonly dev: number;
  readonly #tree: TriangleTree;
  readonly #facetAt: (at: number) => Facet;
  readonly #marks: NodeMarks;
  readonly #node: number;
  #knownItems: readonly Facet[] | undefined;
  #knownChildren: readonly FacetNode[] | undefined;

  constructor(tree: TriangleTree, facetAt: (at: number) => Facet, marks: NodeMarks, node: number) {
    this.box = tree.triangleCount > 0 ? boxOfNode(tree, node) : boxAround([]);
    this.dev = marks.devs[node] ?? 0;
    this.#tree = tree;
    this.#facetAt = facetAt;
    this.#marks = marks;
    this.#node = node;
  }

  get items(): readonly Facet[] {
    const tree = this.#tree;
    const node = this.#node;
    const start = tree.first[node] ?? 0;
    return (this.#knownItems ??= Array.from(
      tree.triangleIds.subarray(start, start + (tree.count[node] ?? 0)),
      this.#facetAt,
    ));
  }

  get children(): readonly FacetNode[] {
    return (this.#knownChildren ??= this.#makeChildren());
  }

  /** One of its facets, when all belong to the same flat face. */
  get flat(): Facet | null {
    if ((this.#marks.flatFaces[this.#node] ?? -1) < 0) return null;
    return this.items[0] ?? this.children[0]?.flat ?? null;
  }

  #makeChildren(): readonly FacetNode[] {
    const tree = this.#tree;
    const facetAt = this.#facetAt;
    const marks = this.#marks;
    const node = this.#node;
    const start = tree.first[node] ?? 0;
    if (tree.triangleCount === 0 || (tree.count[node] ?? 0) > 0) return [];
    return [start, start + 1].map((child) => new FacetNode(tree, facetAt, marks, child));
  }
}
