import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Triangles } from "./face-mesh.ts";
import { meshOfNodes, type SurfaceNode } from "./surface-node.ts";

/** The numbers of the nodes along a side, and how far along it each is. */
export type Row = readonly { readonly node: number; readonly share: number }[];

/** The points of a border, which the neighbours decide, with how far along its side each is. */
export type Border = readonly { readonly node: SurfaceNode; readonly share: number }[];

export interface Grid {
  readonly across: number;
  readonly along: number;
  /** Column and row are asked for from 1 up to one step before the last. */
  readonly nodeAt: (column: number, row: number) => SurfaceNode;
}

/** The inner nodes of the grid, and strips from them to the borders, which run counter-clockwise round the parameters. */
export function gridMesh({ across, along, nodeAt }: Grid, borders: readonly Border[], sense: number): Triangles {
  const nodes: SurfaceNode[] = [];
  for (let j = 1; j < along; j += 1) for (let i = 1; i < across; i += 1) nodes.push(nodeAt(i, j));
  const at = (i: number, j: number): number => (j - 1) * (across - 1) + i - 1;
  const triangles: Vec3[] = [];
  for (let j = 1; j < along - 1; j += 1) {
    for (let i = 1; i < across - 1; i += 1) {
      triangles.push([at(i, j), at(i + 1, j), at(i + 1, j + 1)], [at(i, j), at(i + 1, j + 1), at(i, j + 1)]);
    }
  }
  const rings = [
    { steps: across, inner: (k: number) => at(k, 1) },
    { steps: along, inner: (k: number) => at(across - 1, k) },
    { steps: across, inner: (k: number) => at(across - k, along - 1) },
    { steps: along, inner: (k: number) => at(1, along - k) },
  ];
  for (const [side, { steps, inner }] of rings.entries()) {
    const row = Array.from({ length: steps - 1 }, (_, k) => ({ node: inner(k + 1), share: (k + 1) / steps }));
    triangles.push(...strip(addBorder(nodes, borders[side] ?? []), row));
  }
  return meshOfNodes(nodes, triangles, sense);
}

export const addBorder = (nodes: SurfaceNode[], border: Border): Row =>
  border.map(({ node, share }) => ({ node: nodes.push(node) - 1, share }));

/** The triangles between two rows that run side by side. */
export function strip(outer: Row, inner: Row): readonly Vec3[] {
  const triangles: Vec3[] = [];
  for (let [o, i] = [0, 0]; ;) {
    const [here, there, nextOuter, nextInner] = [outer[o], inner[i], outer[o + 1], inner[i + 1]];
    if (!here || !there) return triangles;
    if (nextOuter && (!nextInner || nextOuter.share <= nextInner.share)) {
      triangles.push([here.node, nextOuter.node, there.node]);
      o += 1;
    } else {
      if (nextInner) triangles.push([here.node, nextInner.node, there.node]);
      i += 1;
    }
  }
}
