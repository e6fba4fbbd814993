import type { BRepAdaptor_Surface } from "replicad-opencascadejs";

import {
  vecDistance,
  vecDot,
  vecMix,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";

import { bendsOf } from "./bends-of-line.ts";
import type { Triangles } from "./face-mesh.ts";
import { addBorder, gridMesh, strip, type Border } from "./grid-mesh.ts";
import type { BorderMesher } from "./mesh-from-borders.ts";
import type { MeshTolerance } from "./mesh-tolerance.ts";
import { isAt, ON_BORDER, type Polyline } from "./polyline.ts";
import { meshOfNodes, senseOf, sidesOf, surfaceOf, type Surface, type SurfaceNode } from "./surface-node.ts";

/** How much more than the tolerance a step of the grid may bend. */
const SLACK = 1.5;

type Side = (share: number) => SurfaceNode;

/**
 * A face with four sides that run along the lines of its surface, as most roundings have them, is meshed as a grid: the
 * library takes many times as long, and leaves several times the triangles. Null for any other face.
 */
export function patchMesherOf(
  oc: Oc,
  face: TopoDS_Face,
  borderEdges: readonly EdgeGeometry[],
  tolerance: MeshTolerance,
): BorderMesher | null {
  const adaptor = new oc.BRepAdaptor_Surface(face, true);
  if (borderEdges.length !== 4 || !isRound(adaptor)) return null;
  const sense = senseOf(face);
  const surface = surfaceOf(oc, adaptor, sense);
  const edges = sidesOf(surface).map((side) => edgeAlong(side, borderEdges));
  if (edges.includes(-1) || new Set(edges).size < edges.length) return null;
  return (borders) =>
    patchMesh(
      surface,
      edges.map((edge) => borders[edge] ?? new Float32Array()),
      sense,
      tolerance,
    );
}

/** The poles of an arc. */
const ARC = 3;

/** Whether the surface is a round one, or a spline that is an arc across, as of roundings. */
function isRound(surface: BRepAdaptor_Surface): boolean {
  const type = surface.GetType();
  if (type !== "GeomAbs_BSplineSurface") return type === "GeomAbs_Torus" || type === "GeomAbs_Cylinder";
  return surface.NbUPoles() === ARC || surface.NbVPoles() === ARC;
}

/** The edge whose middle is on the side; −1 where none is, as on a trimmed face. */
function edgeAlong(side: Side, edges: readonly EdgeGeometry[]): number {
  const middle = side(0.5).point;
  const distances = edges.map(({ midpoint }) => vecDistance(midpoint, middle));
  const edge = distances.indexOf(Math.min(...distances));
  const midpoint = edges[edge]?.midpoint ?? middle;
  // The middle of the edge's own parameters may lie a little beside that of the surface's.
  for (let [share, here, step] = [0.5, middle, 0]; step < 4; step += 1) {
    if (isAt(midpoint, here)) return edge;
    const speed = vecScale(vecSub(side(share + 1e-3).point, here), 1e3);
    share = Math.min(0.9, Math.max(0.1, share + vecDot(vecSub(midpoint, here), speed) / vecDot(speed, speed)));
    here = side(share).point;
  }
  return -1;
}

/** The borders have the order of the sides. */
function patchMesh(
  surface: Surface,
  borders: readonly Polyline[],
  sense: number,
  tolerance: MeshTolerance,
): Triangles | null {
  const courses = borders.map(edgeCourse);
  const stepsAlong = (...sides: readonly number[]): number => {
    const needs = sides.flatMap((side) => bendsOf(courses[side] ?? [], tolerance));
    return Math.ceil(Math.max(2, ...needs));
  };
  const [across, along] = [stepsAlong(0, 2), stepsAlong(1, 3)];
  const grid = Array.from({ length: along + 1 }, (_, j) =>
    Array.from({ length: across + 1 }, (_unused, i) => surface(i / across, j / along)),
  );
  const columns = Array.from({ length: across + 1 }, (_, i) => grid.flatMap((row) => row[i] ?? []));
  if (![...grid, ...columns].every((line) => bendsLittle(line, tolerance))) return null;

  const sides = [grid[0], columns[across], grid[along]?.toReversed(), columns[0]?.toReversed()].map((line = [], side) =>
    borderOn(line, courses[side] ?? [], tolerance),
  );
  const [near, right, far, left] = sides;
  if (!near || !right || !far || !left) return null;
  if (left.length === 2 && right.length === 2 && columns.every((line) => isStraight(line, tolerance))) {
    return ruledMesh(near, far, sense);
  }
  if (near.length === 2 && far.length === 2 && grid.every((line) => isStraight(line, tolerance))) {
    return ruledMesh(right, left, sense);
  }
  const nodeAt = (column: number, row: number): SurfaceNode => grid[row]?.[column] ?? surface(0, 0);
  return gridMesh({ across, along, nodeAt }, [near, right, far, left], sense);
}

function ruledMesh(border: Border, opposite: Border, sense: number): Triangles {
  const nodes: SurfaceNode[] = [];
  const back = opposite.toReversed().map(({ node, share }) => ({ node, share: 1 - share }));
  return meshOfNodes(nodes, strip(addBorder(nodes, border), addBorder(nodes, back)), sense);
}

/** Whether the surface is the same all along the line, as on a cylinder. */
const isStraight = (line: readonly SurfaceNode[], { linear, angular }: MeshTolerance): boolean => {
  const [start, end] = [line[0], line.at(-1)];
  return (
    !!start &&
    !!end &&
    line.every(({ point, normal }, step) => {
      const onChord = vecMix(start.point, end.point, step / (line.length - 1));
      return vecDistance(point, onChord) <= linear / 4 && vecDistance(normal, start.normal) <= angular / 4;
    })
  );
};

const bendsLittle = (line: readonly SurfaceNode[], { linear, angular }: MeshTolerance): boolean =>
  line.slice(1).every(({ point, normal }, step) => {
    const from = line[step];
    const turn = vecDistance(normal, from?.normal ?? normal);
    return turn <= SLACK * angular && (vecDistance(point, from?.point ?? point) * turn) / 8 <= SLACK * linear;
  });

/**
 * The border that runs along the line; null when it leaves that, or the surface turns about it from one point to the
 * next.
 */
function borderOn(
  line: readonly SurfaceNode[],
  course: readonly Vec3[],
  { linear, angular }: MeshTolerance,
): Border | null {
  const [start, end] = [line[0], line.at(-1)];
  const points = start && course[0] && isAt(course[0], start.point) ? course : course.toReversed();
  const [first, last] = [points[0], points.at(-1)];
  if (!start || !end || !first || !last || !isAt(first, start.point) || !isAt(last, end.point)) return null;
  const border: Border[number][] = [];
  let step = 0;
  for (const point of points) {
    let [from, to, share] = [start, end, 0];
    for (; ; step += 1) {
      [from, to] = [line[step] ?? start, line[step + 1] ?? end];
      const chord = vecSub(to.point, from.point);
      share = Math.max(0, vecDot(vecSub(point, from.point), chord) / vecDot(chord, chord));
      if (share <= 1 || step === line.length - 2) break;
    }
    share = Math.min(1, share);
    if (vecDistance(point, vecMix(from.point, to.point, share)) > SLACK * linear + ON_BORDER) return null;
    const normal = vecNormalize(vecMix(from.normal, to.normal, share));
    if (vecDistance(normal, border.at(-1)?.node.normal ?? normal) > SLACK * angular) return null;
    border.push({ node: { point, normal }, share: (step + share) / (line.length - 1) });
  }
  return border;
}
