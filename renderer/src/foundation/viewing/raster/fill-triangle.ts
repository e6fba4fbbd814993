import { surfaceId, type PixelGrid } from "./pixel-grid.ts";
import { SHADES_PER_LEVEL, type SurfacePaint } from "./surface-paint.ts";

/** Numbers for each vertex on the grid: x, y, depth, and how bright it is from the front and from behind. */
export const VERTEX_SIZE = 5;

/** How much nearer a surface must be to hide another one: of two in the same place, the first one stays. */
export const NEARER = 1e-6;
/** A share of the triangle by which it reaches over its sides, so that nothing shines through between neighbours. */
const OVERLAP = 1e-7;
const NO_AREA = 1e-12;
/** Rows with more pixels than this are worth finding out where the triangle begins in them. */
const WIDE = 6;

/** Fills one triangle; the numbers say where in `vertices` its corners begin. */
export function fillTriangle(
  { width, height, colours, depths, ids }: PixelGrid,
  vertices: Float64Array,
  a: number,
  b: number,
  c: number,
  face: number,
  { shades, blend, throughAll, hasDepth }: SurfacePaint,
): void {
  const ay = vertices[a + 1] ?? 0;
  const by = vertices[b + 1] ?? 0;
  const cy = vertices[c + 1] ?? 0;
  const firstRow = Math.max(0, Math.ceil(Math.min(ay, by, cy) - 0.5 - OVERLAP));
  const lastRow = Math.min(height - 1, Math.floor(Math.max(ay, by, cy) - 0.5 + OVERLAP));
  // Most triangles of a fine mesh lie between the middles of two rows, or columns.
  if (firstRow > lastRow) return;
  const ax = vertices[a] ?? 0;
  const bx = vertices[b] ?? 0;
  const cx = vertices[c] ?? 0;
  const firstColumn = Math.max(0, Math.ceil(Math.min(ax, bx, cx) - 0.5 - OVERLAP));
  const lastColumn = Math.min(width - 1, Math.floor(Math.max(ax, bx, cx) - 0.5 + OVERLAP));
  if (firstColumn > lastColumn) return;
  const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
  if (Math.abs(area) < NO_AREA) return;

  // The corners' shares in a pixel, and how they change from one column and row to the next.
  const unit = 1 / area;
  const bAcross = (cy - ay) * unit;
  const cAcross = (ay - by) * unit;
  const aAcross = -bAcross - cAcross;
  const bDown = (ax - cx) * unit;
  const cDown = (bx - ax) * unit;
  const depth = vertices[a + 2] ?? 0;
  const depthToB = (vertices[b + 2] ?? 0) - depth;
  const depthToC = (vertices[c + 2] ?? 0) - depth;
  // From the front, corners run counter-clockwise; rows are counted downwards.
  const isBack = area > 0;
  const id = surfaceId(face, isBack);
  const light = isBack ? 4 : 3;
  const level = (vertices[a + light] ?? 0) * SHADES_PER_LEVEL;
  const levelToB = (vertices[b + light] ?? 0) * SHADES_PER_LEVEL - level;
  const levelToC = (vertices[c + light] ?? 0) * SHADES_PER_LEVEL - level;

  for (let row = firstRow; row <= lastRow; row += 1) {
    const down = row + 0.5 - ay;
    const bStart = bDown * down;
    const cStart = cDown * down;
    let first = firstColumn;
    let last = lastColumn;
    if (last - first > WIDE) {
      // The stretch in which no share is negative.
      const aStart = 1 - bStart - cStart;
      let from = first - 0.5 - ax;
      let to = last + 1.5 - ax;
      if (aAcross > 0) from = Math.max(from, -aStart / aAcross);
      else if (aAcross < 0) to = Math.min(to, -aStart / aAcross);
      if (bAcross > 0) from = Math.max(from, -bStart / bAcross);
      else if (bAcross < 0) to = Math.min(to, -bStart / bAcross);
      if (cAcross > 0) from = Math.max(from, -cStart / cAcross);
      else if (cAcross < 0) to = Math.min(to, -cStart / cAcross);
      first = Math.max(first, Math.floor(ax + from - 0.5));
      last = Math.min(last, Math.ceil(ax + to - 0.5));
    }
    const across = first + 0.5 - ax;
    let shareB = bStart + bAcross * across;
    let shareC = cStart + cAcross * across;
    for (let at = row * width + first, end = row * width + last; at <= end; at += 1) {
      const shareA = 1 - shareB - shareC;
      if (shareA >= -OVERLAP && shareB >= -OVERLAP && shareC >= -OVERLAP) {
        const z = depth + depthToB * shareB + depthToC * shareC;
        const isNearer = z < (depths[at] ?? 0) - NEARER;
        if (isNearer || throughAll) {
          const pixel = shades[(level + levelToB * shareB + levelToC * shareC) | 0] ?? 0;
          colours[at] = blend ? blend(colours[at] ?? 0, pixel) : pixel;
        }
        if (isNearer && hasDepth) {
          depths[at] = z;
          ids[at] = id;
        }
      }
      shareB += bAcross;
      shareC += cAcross;
    }
  }
}
