import { vecCross, vecDot, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** The triangles of a mesh, sorted into the cells in which they are seen from one fixed direction. */
export interface RayGrid {
  /** For each vertex its place across the direction, x and y, and its depth along it. */
  readonly seen: Float64Array;
  readonly indices: Uint32Array;
  /** Cells a side. */
  readonly size: number;
  readonly columnOf: (x: number) => number;
  readonly rowOf: (y: number) => number;
  /** Where each cell's triangles begin in `triangles`, row by row, and where the last one's end. */
  readonly starts: Uint32Array;
  readonly triangles: Uint32Array;
}

/** Near the diagonal but not on it, so that no ray runs along the edges and faces of upright parts. */
const ALONG = vecNormalize([0.5773, 0.5774, 0.5775]);
const ACROSS = vecNormalize(vecCross(ALONG, [0, 0, 1]));
const UP = vecCross(ALONG, ACROSS);
const MOST_CELLS_A_SIDE = 64;
/** In millimetres; the vertices have single precision. */
const ON_SURFACE = 2e-4;
/** As a share of the triangle. */
const ON_RIM = 1e-5;

const asSeen = (point: Vec3): Vec3 => [vecDot(point, ACROSS), vecDot(point, UP), vecDot(point, ALONG)];

export function buildRayGrid({ positions, indices }: { positions: Float32Array; indices: Uint32Array }): RayGrid {
  const seen = new Float64Array(positions.length);
  let [minX, minY, maxX, maxY] = [Infinity, Infinity, -Infinity, -Infinity];
  for (let at = 0; at < positions.length; at += 3) {
    const point = asSeen([positions[at] ?? 0, positions[at + 1] ?? 0, positions[at + 2] ?? 0]);
    seen.set(point, at);
    minX = Math.min(minX, point[0]);
    minY = Math.min(minY, point[1]);
    maxX = Math.max(maxX, point[0]);
    maxY = Math.max(maxY, point[1]);
  }
  const count = indices.length / 3;
  const size = Math.max(1, Math.min(MOST_CELLS_A_SIDE, Math.ceil(Math.sqrt(count / 2))));
  const cellAlong = (min: number, max: number) => (place: number) =>
    Math.min(size - 1, Math.max(0, Math.floor((place - min) / Math.max(1e-9, (max - min) / size))));
  const [columnOf, rowOf] = [cellAlong(minX, maxX), cellAlong(minY, maxY)];
  const margin = 1e-6 * Math.max(1, maxX - minX, maxY - minY);

  const eachCell = (visit: (cell: number, triangle: number) => void): void => {
    for (let triangle = 0; triangle < count; triangle += 1) {
      const [a, b, c] = seenCorners({ seen, indices }, triangle);
      const left = columnOf(Math.min(a[0], b[0], c[0]) - margin);
      const right = columnOf(Math.max(a[0], b[0], c[0]) + margin);
      const top = rowOf(Math.max(a[1], b[1], c[1]) + margin);
      for (let row = rowOf(Math.min(a[1], b[1], c[1]) - margin); row <= top; row += 1) {
        for (let column = left; column <= right; column += 1) visit(row * size + column, triangle);
      }
    }
  };
  const starts = new Uint32Array(size * size + 1);
  eachCell((cell) => {
    starts[cell] = (starts[cell] ?? 0) + 1;
  });
  for (let cell = 1; cell < starts.length; cell += 1) starts[cell] = (starts[cell] ?? 0) + (starts[cell - 1] ?? 0);
  // The sums are the cells' ends; filled backwards, they become their starts.
  const triangles = new Uint32Array(starts.at(-1) ?? 0);
  eachCell((cell, triangle) => {
    const at = (starts[cell] ?? 1) - 1;
    starts[cell] = at;
    triangles[at] = triangle;
  });
  return { seen, indices, size, columnOf, rowOf, starts, triangles };
}

/** Whether the closed mesh holds the point; one on its surface is outside. */
export function isInsideGrid(grid: RayGrid, point: Vec3): boolean {
  const place = asSeen(point);
  const cell = grid.rowOf(place[1]) * grid.size + grid.columnOf(place[0]);
  let isInside = false;
  for (const triangle of grid.triangles.subarray(grid.starts[cell], grid.starts[cell + 1])) {
    const [a, b, c] = seenCorners(grid, triangle);
    const area = turn(a, b, c);
    if (area === 0) continue;
    const [ofA, ofB, ofC] = [turn(b, c, place) / area, turn(c, a, place) / area, turn(a, b, place) / area];
    if (Math.min(ofA, ofB, ofC) < -ON_RIM) continue;
    const ahead = ofA * a[2] + ofB * b[2] + ofC * c[2] - place[2];
    if (Math.abs(ahead) <= ON_SURFACE) return false;
    const covers = (passesRightOf(a, b, place) !== passesRightOf(b, c, place)) !== passesRightOf(c, a, place);
    if (ahead > 0 && covers) isInside = !isInside;
  }
  return isInside;
}

function seenCorners({ seen, indices }: Pick<RayGrid, "seen" | "indices">, triangle: number): [Vec3, Vec3, Vec3] {
  const corner = (index: number): Vec3 => {
    const at = 3 * (indices[3 * triangle + index] ?? 0);
    return [seen[at] ?? 0, seen[at + 1] ?? 0, seen[at + 2] ?? 0];
  };
  return [corner(0), corner(1), corner(2)];
}

const turn = (a: Vec3, b: Vec3, c: Vec3): number => (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);

/** The same answer for both ways round, so that a ray through a shared side meets one of its two triangles. */
function passesRightOf(from: Vec3, to: Vec3, place: Vec3): boolean {
  if (from[1] > place[1] === to[1] > place[1]) return false;
  return (from[1] < to[1] ? turn(from, to, place) : turn(to, from, place)) > 0;
}
