import {
  vecAdd,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { findBoundaryLoops } from "#foundation/geometry/triangles/boundary-loops.ts";
import { fillHoles, maxHoleEdges } from "#foundation/geometry/triangles/fill-holes.ts";
import {
  areaVector,
  cornersOf,
  meshDiagonal,
  pointOf,
  sidesOf,
  triangleCount,
  type IndexedMesh,
} from "#foundation/geometry/triangles/indexed-mesh.ts";
import { nearestHitOnTree } from "#foundation/geometry/triangles/tree/tree-ray.ts";
import { buildTriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import { triangulateHoleLoop } from "#foundation/geometry/triangles/triangulate-loop.ts";

type Closed = ReturnType<typeof fillHoles>;

interface Rim {
  /** In the direction in which the triangles run along it. */
  readonly loop: readonly number[];
  /** The way that the surface looks. */
  readonly up: Vec3;
}

/** Of the surface. */
const NEARLY_ALL = 0.9;
/** Below the lowest place, as a share of the whole size. */
const FLOOR_THICKNESS = 0.02;
/** The cosine of 25°. */
const NEARLY_ALONG = 0.9;
const TOUCHING = 1e-6;

/**
 * Fills the holes of an oriented mesh. A landscape, or a thing scanned on its table, gets walls and a floor where the
 * filling of its rim would cut through it or lie on it.
 */
export function closeSurface(mesh: IndexedMesh): Closed {
  const filled = fillHoles(mesh);
  const rim = rimOf(mesh);
  const up = rim && upFromFloor(mesh, filled.mesh, rim.up);
  const standing = up && withFloor(mesh, { loop: rim.loop, up });
  if (!standing) return filled;

  const { mesh: closed, counts } = fillHoles(standing);
  return {
    mesh: closed,
    counts: {
      ...counts,
      holesFilled: counts.holesFilled + 1,
      largestHole: Math.max(counts.largestHole, rim.loop.length),
      addedTriangles: triangleCount(closed) - triangleCount(mesh),
      addedVertices: (closed.positions.length - mesh.positions.length) / 3,
    },
  };
}

/** Null unless nearly all of the surface looks one way, as a hill does and a head without its neck doesn't. */
function rimOf(mesh: IndexedMesh): Rim | null {
  const triangles = Array.from({ length: triangleCount(mesh) }, (_, triangle) => triangle);
  const { loops } = findBoundaryLoops(mesh, triangles);
  const areas = loops.map((loop) => areaVector(mesh, loop));
  const sizes = areas.map((area) => vecLength(area));
  const largest = sizes.indexOf(Math.max(...sizes));
  const [loop, area] = [loops[largest], areas[largest]];
  if (!loop || !area || loop.length > maxHoleEdges) return null;
  const up = axisNear(vecNormalize(area));
  const shadows = triangles.map((triangle) => vecDot(areaVector(mesh, cornersOf(mesh, triangle)), up));
  const facingUp = shadows.reduce((sum, shadow) => sum + Math.max(0, shadow), 0);
  const all = shadows.reduce((sum, shadow) => sum + Math.abs(shadow), 0);
  return facingUp >= NEARLY_ALL * all ? { loop, up } : null;
}

/** A rim is rarely level, but the floor should lie flat on a print bed. */
function axisNear(direction: Vec3): Vec3 {
  const [x, y, z] = direction.map((value) => (Math.abs(value) > NEARLY_ALONG ? Math.sign(value) : 0));
  return x || y || z ? [x ?? 0, y ?? 0, z ?? 0] : direction;
}

/**
 * Which way a floor has to lie from the surface: null where all of that is on one side of what fills its holes, which
 * then closes it well. A hill that looks down was scanned inside out; a bowl that looks up was not.
 */
function upFromFloor(mesh: IndexedMesh, filled: IndexedMesh, up: Vec3): Vec3 | null {
  const filling = { positions: filled.positions, indices: filled.indices.slice(mesh.indices.length) };
  const tree = buildTriangleTree(filling);
  const onRims = new Set(filling.indices);
  const slack = TOUCHING * meshDiagonal(mesh);
  const down = vecNegate(up);
  let [above, on, below] = [0, 0, 0];
  for (const vertex of new Set(mesh.indices)) {
    if (onRims.has(vertex)) continue;
    const [climb = Infinity, fall = Infinity] = [up, down].map((way) => {
      const start = vecAdd(pointOf(mesh, vertex), vecScale(way, -slack));
      return nearestHitOnTree(tree, start, way)?.t ?? Infinity;
    });
    if (Math.min(climb, fall) <= 2 * slack) on++;
    else if (fall < Infinity) above++;
    else if (climb < Infinity) below++;
  }
  if (on === 0 && (above === 0 || below === 0)) return null;
  const looksDown = up[0] + up[1] + up[2] < 0;
  return looksDown && below > NEARLY_ALL * (above + on + below) ? down : up;
}

/** Null where the rim crosses itself as seen from above. */
function withFloor(mesh: IndexedMesh, { loop, up }: Rim): IndexedMesh | null {
  const heights = Array.from(new Set(mesh.indices), (vertex) => vecDot(pointOf(mesh, vertex), up));
  const lowest = heights.reduce((least, height) => Math.min(least, height));
  const floor = lowest - FLOOR_THICKNESS * meshDiagonal(mesh);
  const corners = loop.flatMap((vertex) => {
    const point = pointOf(mesh, vertex);
    return vecAdd(point, vecScale(up, floor - vecDot(point, up)));
  });
  const positions = Float32Array.from([...mesh.positions, ...corners]);
  const first = mesh.positions.length / 3;
  const ground = triangulateHoleLoop(
    { positions, indices: mesh.indices },
    loop.map((_, at) => first + at).toReversed(),
  );
  if (!ground) return null;
  const walls = sidesOf(loop).flatMap(([from, to], at) => {
    const [fromFoot, toFoot] = [first + at, first + ((at + 1) % loop.length)];
    return [to, from, fromFoot, to, fromFoot, toFoot];
  });
  return { positions, indices: Uint32Array.from([...mesh.indices, ...walls, ...ground]) };
}
