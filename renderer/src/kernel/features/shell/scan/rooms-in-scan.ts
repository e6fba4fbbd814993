import { vecAdd, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxSize } from "#foundation/geometry/box3.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { signedVolume } from "#foundation/geometry/triangles/mesh-volume.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { distanceToTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import type { MeshedSolid } from "../meshed-solid.ts";

/** Between the places at which the depth is asked for, in thicknesses. */
const SPACING = 0.75;
/** More would take longer than anyone waits. */
const MOST_CELLS = 600_000;
/** How far the surface of a room may stray for the sake of fewer faces, in thicknesses and in spacings. */
const SLACK = 0.1;
/** Each step after this one has to bear the faces of the rooms, too. */
const MOST_TRIANGLES = 20_000;
/** How far a room reaches out of an opening, in thicknesses. More than one could run into another part of the scan. */
const OVERSHOOT = 0.75;
/** Side of the cells that are looked at as a whole, in places. */
const COARSE = 4;

/**
 * The surfaces of the rooms that walls of at least that thickness leave in a solid of many small faces. They reach a
 * little out of its openings.
 */
export function roomsInScan(
  { boundsOf, surfacesAround }: KernelContext,
  { shape, faces }: NamedShape,
  mesh: MeshedSolid,
  thickness: number,
  /** How many times the usual spacing. */
  coarseness: number,
): readonly IndexedMesh[] {
  const [min, max] = boundsOf(shape);
  const [x, y, z] = boxSize([min, max]);
  const area = faces.reduce((sum, face) => sum + face.area, 0);
  const spacing =
    coarseness *
    Math.max(
      SPACING * thickness,
      Math.cbrt((x * y * z) / MOST_CELLS),
      // A square of that side holds about four triangles.
      2 * Math.sqrt(area / MOST_TRIANGLES),
    );
  const tolerance = SLACK * Math.max(thickness, spacing);
  const wall = thickness + tolerance;
  const overshoot = OVERSHOOT * thickness;
  const margin = overshoot + spacing;
  const border: Vec3 = [margin, margin, margin];
  const surfaces = surfacesAround(depthIn(mesh, wall, overshoot, spacing), {
    bounds: [vecSub(min, border), vecAdd(max, border)],
    spacing,
    tolerance,
  });
  // Bubbles in the middle of thick places save nothing.
  return surfaces.filter((surface) => signedVolume(surface) > (2 * thickness) ** 3);
}

/**
 * How deep a place lies in a room. Only near the surface of the room does the figure count, and elsewhere its sign:
 * whole cells are settled at once there.
 */
function depthIn(
  { skin, walled, opened }: MeshedSolid,
  wall: number,
  overshoot: number,
  spacing: number,
): (x: number, y: number, z: number) => number {
  const exactly = (x: number, y: number, z: number): number => {
    const behind = distanceToTree(walled, x, y, z) - wall;
    if (behind < 0) return behind;
    const beside = distanceToTree(opened, x, y, z);
    const isInside = isInsideByRays(skin, x, y, z);
    return Math.min(behind, overshoot + (isInside ? beside : -Math.min(beside, behind + wall)));
  };

  const side = COARSE * spacing;
  const reach = (Math.sqrt(3) / 2) * side + spacing;
  /** Zero where the cell has to be looked at place by place. */
  const wholly = (x: number, y: number, z: number): number => {
    const toWall = distanceToTree(walled, x, y, z);
    if (toWall + reach < wall) return -1;
    const toSkin = Math.min(toWall, distanceToTree(opened, x, y, z));
    if (toSkin < reach + overshoot) return 0;
    if (!isInsideByRays(skin, x, y, z)) return -1;
    return toWall - wall > reach ? 1 : 0;
  };
  const cells = new Map<string, number>();
  return (x, y, z) => {
    const [i, j, k] = [Math.floor(x / side), Math.floor(y / side), Math.floor(z / side)];
    const name = `${i} ${j} ${k}`;
    let cell = cells.get(name);
    if (cell === undefined) cells.set(name, (cell = wholly((i + 0.5) * side, (j + 0.5) * side, (k + 0.5) * side)));
    return cell === 0 ? exactly(x, y, z) : cell;
  };
}
