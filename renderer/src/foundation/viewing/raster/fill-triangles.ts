import { surfaceId, type PixelGrid } from "./pixel-grid.ts";
import { VERTEX_SIZE, type ProjectedVertices } from "./project-vertices.ts";
import { SHADES_PER_LEVEL, type SurfacePaint } from "./surface-paint.ts";

/** How much nearer a surface must be to hide another one: of two in the same place, the first one stays. */
export const NEARER = 1e-6;
/** A share of the triangle by which it reaches over its sides, so that nothing shines through between neighbours. */
const OVERLAP = 1e-7;
const NO_AREA = 1e-12;

/**
 * Fills the triangles of one face. `indices` has three vertices for each, of which `start` to `end` count. All of them run
 * through one loop: engines are slow to optimise what is called for each of a hundred thousand triangles.
 */
export function fillTriangles(
  { width, colours, depths, ids }: PixelGrid,
  { vertices, gaps }: ProjectedVertices,
  indices: Uint32Array,
  start: number,
  end: number,
  face: number,
  { shades, blend, throughAll, hasDepth }: SurfacePaint,
): void {
  const frontId = surfaceId(face, false);
  const backId = surfaceId(face, true);
  const size = VERTEX_SIZE;
  const levels = SHADES_PER_LEVEL;
  for (let corner = start; corner < end; corner += 3) {
    const vertex1 = indices[corner] ?? 0;
    const vertex2 = indices[corner + 1] ?? 0;
    const vertex3 = indices[corner + 2] ?? 0;
    const gap1 = gaps[vertex1] ?? 0;
    const gap2 = gaps[vertex2] ?? 0;
    const gap3 = gaps[vertex3] ?? 0;
    const otherGaps = (gap1 ^ gap2) | (gap1 ^ gap3);
    // Most triangles of a fine mesh lie between the middles of two rows, or columns.
    if (otherGaps >>> 16 === 0 || (otherGaps & 0xffff) === 0) continue;
    const firstColumn = Math.min(gap1 & 0xffff, gap2 & 0xffff, gap3 & 0xffff) >> 1;
    const lastColumn = (Math.max(gap1 & 0xffff, gap2 & 0xffff, gap3 & 0xffff) - 1) >> 1;
    const firstRow = Math.min(gap1, gap2, gap3) >> 17;
    const lastRow = ((Math.max(gap1, gap2, gap3) >> 16) - 1) >> 1;

    // Corner a lies between the rows of the others, so that one side of the triangle is the one across from it.
    const y1 = vertices[vertex1 * size + 1] ?? 0;
    const y2 = vertices[vertex2 * size + 1] ?? 0;
    const y3 = vertices[vertex3 * size + 1] ?? 0;
    const turns = y1 < y2 === y2 < y3 ? 1 : y2 < y3 === y3 < y1 ? 2 : 0;
    const a = (turns === 0 ? vertex1 : turns === 1 ? vertex2 : vertex3) * size;
    const b = (turns === 0 ? vertex2 : turns === 1 ? vertex3 : vertex1) * size;
    const c = (turns === 0 ? vertex3 : turns === 1 ? vertex1 : vertex2) * size;
    const ax = vertices[a] ?? 0;
    const ay = vertices[a + 1] ?? 0;
    const bx = vertices[b] ?? 0;
    const by = vertices[b + 1] ?? 0;
    const cx = vertices[c] ?? 0;
    const cy = vertices[c + 1] ?? 0;
    const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    if (Math.abs(area) < NO_AREA) continue;

    // The corners' shares in a pixel, and how they change from one column and row to the next.
    const unit = 1 / area;
    const bAcross = (cy - ay) * unit;
    const cAcross = (ay - by) * unit;
    const bDown = (ax - cx) * unit;
    const cDown = (bx - ax) * unit;
    // Where they reach zero, or are as little below it as is allowed.
    const isRightOfA = bAcross + cAcross > 0;
    const nowhere = isRightOfA ? -Infinity : Infinity;
    const toA = -1 / (bAcross + cAcross);
    const toB = 1 / bAcross;
    const toC = 1 / cAcross;
    const aEnd = ax - 0.5 - (1 + OVERLAP) * toA;
    const bEnd = bAcross === 0 ? nowhere : ax - 0.5 - OVERLAP * toB;
    const cEnd = cAcross === 0 ? nowhere : ax - 0.5 - OVERLAP * toC;
    const aSlope = (bDown + cDown) * toA;
    const bSlope = bAcross === 0 ? 0 : -bDown * toB;
    const cSlope = cAcross === 0 ? 0 : -cDown * toC;

    const depth = vertices[a + 2] ?? 0;
    const depthToB = (vertices[b + 2] ?? 0) - depth;
    const depthToC = (vertices[c + 2] ?? 0) - depth;
    const depthAcross = depthToB * bAcross + depthToC * cAcross;
    // From the front, corners run counter-clockwise; rows are counted downwards.
    const isBack = area > 0;
    const id = isBack ? backId : frontId;
    const light = isBack ? 4 : 3;
    const level = (vertices[a + light] ?? 0) * levels;
    const levelToB = (vertices[b + light] ?? 0) * levels - level;
    const levelToC = (vertices[c + light] ?? 0) * levels - level;
    const levelAcross = levelToB * bAcross + levelToC * cAcross;

    for (let row = firstRow; row <= lastRow; row += 1) {
      const down = row + 0.5 - ay;
      const aPlace = aEnd + aSlope * down;
      const bPlace = bEnd + bSlope * down;
      const cPlace = cEnd + cSlope * down;
      const first = Math.max(firstColumn, Math.ceil(isRightOfA ? Math.max(bPlace, cPlace) : aPlace));
      const last = Math.min(lastColumn, Math.floor(isRightOfA ? aPlace : Math.min(bPlace, cPlace)));
      if (first > last) continue;
      const across = first + 0.5 - ax;
      const shareB = bDown * down + bAcross * across;
      const shareC = cDown * down + cAcross * across;
      let z = depth + depthToB * shareB + depthToC * shareC;
      let shade = level + levelToB * shareB + levelToC * shareC;
      const lastAt = row * width + last;
      if (blend) {
        for (let at = row * width + first; at <= lastAt; at += 1) {
          const isNearer = z < (depths[at] ?? 0) - NEARER;
          if (isNearer || throughAll) colours[at] = blend(colours[at] ?? 0, shades[shade | 0] ?? 0);
          if (isNearer && hasDepth) {
            depths[at] = z;
            ids[at] = id;
          }
          z += depthAcross;
          shade += levelAcross;
        }
      } else {
        for (let at = row * width + first; at <= lastAt; at += 1) {
          if (z < (depths[at] ?? 0) - NEARER) {
            depths[at] = z;
            ids[at] = id;
            colours[at] = shades[shade | 0] ?? 0;
          }
          z += depthAcross;
          shade += levelAcross;
        }
      }
    }
  }
}
