import { surfaceId, type PixelGrid } from "./pixel-grid.ts";
import { VERTEX_SIZE, type ProjectedVertices } from "./project-vertices.ts";
import { SHADES_PER_LEVEL, type SurfacePaint } from "./surface-paint.ts";

/** How much nearer a surface must be to hide another one: of two in the same place, the first one stays. */
export const NEARER = 1e-6;
/** A share of the triangle by which it reaches over its sides, so that nothing shines through between neighbours. */
const OVERLAP = 1e-7;
const NO_AREA = 1e-12;
/** In columns. */
const NARROW = 4;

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
  { shades, blend, throughAll, hasDepth, showsBacks }: SurfacePaint,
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
    const columns = lastColumn - firstColumn;
    const rows = lastRow - firstRow;

    // Half of them are hidden, which is soon found out where they cover four pixels at most.
    if (columns <= 1 && rows <= 1 && !throughAll) {
      const nearest =
        NEARER +
        Math.min(
          vertices[vertex1 * size + 2] ?? 0,
          vertices[vertex2 * size + 2] ?? 0,
          vertices[vertex3 * size + 2] ?? 0,
        );
      const top = firstRow * width;
      const bottom = lastRow * width;
      if (
        nearest >= (depths[top + firstColumn] ?? 0) &&
        nearest >= (depths[bottom + lastColumn] ?? 0) &&
        nearest >= (depths[top + lastColumn] ?? 0) &&
        nearest >= (depths[bottom + firstColumn] ?? 0)
      )
        continue;
    }

    // Pixels are filled in lines, of x from one end to the other: rows, or the few columns of a narrow, tall triangle.
    const isTall = columns < NARROW && rows > columns;
    const toX = isTall ? 1 : 0;
    const toY = 1 - toX;
    const alongLine = isTall ? width : 1;
    const toNextLine = isTall ? 1 : width;
    const firstLine = isTall ? firstColumn : firstRow;
    const lastLine = isTall ? lastColumn : lastRow;
    const leastX = isTall ? firstRow : firstColumn;
    const mostX = isTall ? lastRow : lastColumn;

    // Corner a lies between the lines of the others, so that one side of the triangle is the one across from it.
    const y1 = vertices[vertex1 * size + toY] ?? 0;
    const y2 = vertices[vertex2 * size + toY] ?? 0;
    const y3 = vertices[vertex3 * size + toY] ?? 0;
    const turns = y1 < y2 === y2 < y3 ? 1 : y2 < y3 === y3 < y1 ? 2 : 0;
    const a = (turns === 0 ? vertex1 : turns === 1 ? vertex2 : vertex3) * size;
    const b = (turns === 0 ? vertex2 : turns === 1 ? vertex3 : vertex1) * size;
    const c = (turns === 0 ? vertex3 : turns === 1 ? vertex1 : vertex2) * size;
    const ax = vertices[a + toX] ?? 0;
    const ay = vertices[a + toY] ?? 0;
    const bx = vertices[b + toX] ?? 0;
    const by = vertices[b + toY] ?? 0;
    const cx = vertices[c + toX] ?? 0;
    const cy = vertices[c + toY] ?? 0;
    const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    if (Math.abs(area) < NO_AREA) continue;
    // From the front, corners run counter-clockwise; rows are counted downwards.
    const isBack = area > 0 !== isTall;
    if (isBack && !showsBacks) continue;

    // The corners' shares in a pixel, and how they change along a line and from one to the next.
    const unit = 1 / area;
    const bAlong = (cy - ay) * unit;
    const cAlong = (ay - by) * unit;
    const bNext = (ax - cx) * unit;
    const cNext = (bx - ax) * unit;
    // Where they reach zero, or are as little below it as is allowed.
    const isBeforeA = bAlong + cAlong > 0;
    const nowhere = isBeforeA ? -Infinity : Infinity;
    const toA = -1 / (bAlong + cAlong);
    const toB = 1 / bAlong;
    const toC = 1 / cAlong;
    const aEnd = ax - 0.5 - (1 + OVERLAP) * toA;
    const bEnd = bAlong === 0 ? nowhere : ax - 0.5 - OVERLAP * toB;
    const cEnd = cAlong === 0 ? nowhere : ax - 0.5 - OVERLAP * toC;
    const aSlope = (bNext + cNext) * toA;
    const bSlope = bAlong === 0 ? 0 : -bNext * toB;
    const cSlope = cAlong === 0 ? 0 : -cNext * toC;

    const depth = vertices[a + 2] ?? 0;
    const depthToB = (vertices[b + 2] ?? 0) - depth;
    const depthToC = (vertices[c + 2] ?? 0) - depth;
    const depthAlong = depthToB * bAlong + depthToC * cAlong;
    const id = isBack ? backId : frontId;
    const light = isBack ? 4 : 3;
    const level = (vertices[a + light] ?? 0) * levels;
    const levelToB = (vertices[b + light] ?? 0) * levels - level;
    const levelToC = (vertices[c + light] ?? 0) * levels - level;
    const levelAlong = levelToB * bAlong + levelToC * cAlong;

    for (let line = firstLine; line <= lastLine; line += 1) {
      const next = line + 0.5 - ay;
      const aPlace = aEnd + aSlope * next;
      const bPlace = bEnd + bSlope * next;
      const cPlace = cEnd + cSlope * next;
      const first = Math.max(leastX, Math.ceil(isBeforeA ? Math.max(bPlace, cPlace) : aPlace));
      const last = Math.min(mostX, Math.floor(isBeforeA ? aPlace : Math.min(bPlace, cPlace)));
      if (first > last) continue;
      const along = first + 0.5 - ax;
      const shareB = bNext * next + bAlong * along;
      const shareC = cNext * next + cAlong * along;
      let z = depth + depthToB * shareB + depthToC * shareC;
      let shade = level + levelToB * shareB + levelToC * shareC;
      const lastAt = line * toNextLine + last * alongLine;
      if (blend) {
        for (let at = line * toNextLine + first * alongLine; at <= lastAt; at += alongLine) {
          const isNearer = z < (depths[at] ?? 0) - NEARER;
          if (isNearer || throughAll) colours[at] = blend(colours[at] ?? 0, shades[shade | 0] ?? 0);
          if (isNearer && hasDepth) {
            depths[at] = z;
            ids[at] = id;
          }
          z += depthAlong;
          shade += levelAlong;
        }
      } else {
        for (let at = line * toNextLine + first * alongLine; at <= lastAt; at += alongLine) {
          if (z < (depths[at] ?? 0) - NEARER) {
            depths[at] = z;
            ids[at] = id;
            colours[at] = shades[shade | 0] ?? 0;
          }
          z += depthAlong;
          shade += levelAlong;
        }
      }
    }
  }
}
