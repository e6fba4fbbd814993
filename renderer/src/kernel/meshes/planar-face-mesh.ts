import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Triangulate } from "#kernel/library/mesh-library.ts";
import { writeTriples } from "#kernel/protocol/write-triples.ts";

import { closedLoops } from "./closed-loops.ts";
import type { Triangles } from "./face-mesh.ts";
import type { Polyline } from "./polyline.ts";
import { withoutCollapsed } from "./without-collapsed.ts";

type Point = [x: number, y: number];
type Polygon = Point[];

/** Corners that turn less are as good as straight, and would make slivers. */
const MIN_TURN = 1e-3;

/** The overlap of triangles that tells of an outline that crosses itself, as a share of the area. */
const MOST_OVERLAP = 1e-5;
/** In millimetres. Where two sides run out into each other, as beside a fillet, their chords cross by a hair. */
const CROSSING = 1e-3;

/**
 * Triangulates a planar face from the polylines of its edges, using all their points and no others, so that it meets
 * its neighbours without gaps. The library's own mesher takes seconds for a face with hundreds of holes. Null when the
 * polylines don't form simple outlines.
 */
export function planarFaceMesh(
  normal: Vec3,
  borders: readonly Polyline[],
  triangulatePolygons: Triangulate,
  mostOverlap = MOST_OVERLAP,
): Triangles | null {
  const loops = closedLoops(borders);
  if (!loops || loops.length === 0) return null;

  const [across, up] = projectionAxes(normal);
  const outlines = loops.map((points) => {
    const polygon = points.map((point): Point => [point[across], point[up]]);
    return { points, polygon, area: polygonArea(polygon) };
  });
  // The outer outline holds the others, so it has the largest area.
  outlines.sort((a, b) => Math.abs(b.area) - Math.abs(a.area));
  for (const [position, outline] of outlines.entries()) {
    const isHole = position > 0;
    if (outline.area > 0 === isHole) {
      outline.points.reverse();
      outline.polygon.reverse();
      outline.area *= -1;
    }
  }

  const corners = outlines.flatMap(({ polygon }) => polygon);
  const area = outlines.reduce((sum, outline) => sum + outline.area, 0);
  const isSound = (triangles: readonly Vec3[]): boolean => {
    const covered = triangles.reduce((sum, triangle) => sum + Math.abs(triangleArea(triangle, corners)), 0);
    return (
      triangles.length === corners.length + 2 * outlines.length - 4 && Math.abs(covered - area) <= mostOverlap * area
    );
  };
  const polygons = outlines.map(({ polygon }) => polygon);
  let triangles = (outlines.length === 1 && convexTriangles(corners)) || triangulatePolygons(polygons);
  if (!isSound(triangles)) triangles = triangulatePolygons(polygons, CROSSING);
  if (!isSound(triangles)) return null;

  // Outlines may touch each other in a corner.
  return withoutCollapsed({
    positions: writeTriples(
      new Float32Array(3 * corners.length),
      outlines.flatMap(({ points }) => points),
    ),
    normals: writeTriples(
      new Float32Array(3 * corners.length),
      corners.map(() => normal),
    ),
    indices: writeTriples(new Uint32Array(3 * triangles.length), triangles),
  });
}

/** The two axes to look along the third, chosen so that what runs anticlockwise about the normal still does. */
function projectionAxes([x, y, z]: Vec3): readonly [across: 0 | 1 | 2, up: 0 | 1 | 2] {
  const [sizeX, sizeY, sizeZ] = [Math.abs(x), Math.abs(y), Math.abs(z)];
  if (sizeZ >= sizeX && sizeZ >= sizeY) return z > 0 ? [0, 1] : [1, 0];
  if (sizeX >= sizeY) return x > 0 ? [1, 2] : [2, 1];
  return y > 0 ? [2, 0] : [0, 2];
}

/** The commonest outline by far takes no general method; null for any other. */
function convexTriangles(polygon: Polygon): Vec3[] | null {
  let [before, corner] = [polygon.at(-2), polygon.at(-1)];
  for (const next of polygon) {
    if (!before || !corner || sineOfTurn(before, corner, next) < MIN_TURN) return null;
    [before, corner] = [corner, next];
  }
  const triangles: Vec3[] = [];
  let [first, last] = [0, polygon.length - 1];
  while (last - first > 1) {
    triangles.push(triangles.length % 2 === 0 ? [first, first + 1, last] : [first, last - 1, last]);
    if (triangles.length % 2 === 0) last -= 1;
    else first += 1;
  }
  return triangles;
}

function sineOfTurn([ax, ay]: Point, [bx, by]: Point, [cx, cy]: Point): number {
  const [ux, uy, vx, vy] = [bx - ax, by - ay, cx - bx, cy - by];
  return (ux * vy - uy * vx) / Math.sqrt((ux * ux + uy * uy) * (vx * vx + vy * vy));
}

function polygonArea(polygon: Polygon): number {
  let [lastX, lastY] = polygon.at(-1) ?? [0, 0];
  let twice = 0;
  for (const [x, y] of polygon) {
    twice += lastX * y - x * lastY;
    [lastX, lastY] = [x, y];
  }
  return twice / 2;
}

function triangleArea([a, b, c]: readonly [number, number, number], corners: Polygon): number {
  const [ax, ay] = corners[a] ?? [0, 0];
  const [bx, by] = corners[b] ?? [0, 0];
  const [cx, cy] = corners[c] ?? [0, 0];
  return ((bx - ax) * (cy - ay) - (cx - ax) * (by - ay)) / 2;
}
