import {
  vecCross,
  vecDistance,
  vecMean,
  vecMix,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { boxCentre, boxSize, type Box3 } from "#foundation/geometry/box3.ts";
import { halvesOfTriangle } from "#foundation/geometry/triangles/tree/halves-of-triangle.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { distanceToTree } from "#foundation/geometry/triangles/tree/tree-closest.ts";
import type { Triangle } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import { buildTriangleTree, type TriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import { turnsInsideOut } from "#kernel/direct/slabs/room-to-move.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { FaceMesh } from "#kernel/meshes/face-mesh.ts";
import { TESSELLATION_QUALITY } from "#kernel/meshes/mesh-tolerance.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { OFFSET_TOLERANCE } from "#kernel/operations/offset-shape.ts";
import { adjacentFaceIndices, faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { meshSolid, type MeshedSolid } from "../meshed-solid.ts";
import type { Hollowing } from "../read-shell.ts";

import { partsOfMesh, trianglesOf } from "./parts-of-mesh.ts";

/** Where that many parts of the body don't settle it, the library has to. */
const MOST_PARTS = 200_000;
const MOST_PARTS_OF_FACE = 2000;

/**
 * Whether any place in the solid may be as far from all its walled faces as the walls are thick. Only a sure no counts:
 * the parts of the body are halved until each lies near a wall, or outside.
 */
export function mayLeaveRoom(context: KernelContext, request: Hollowing, thickness: number): boolean {
  const { shape, faces } = request.solid;
  if (thickness > context.diagonalOf(shape)) return false;
  const area = faces.reduce((sum, face, index) => sum + (request.openFaces.has(index) ? 0 : face.area), 0);
  if (thickness * area < context.volumeOf(shape) / 2) return true;
  const opened = { solid: request.solid, openFaces: withSwallowedEdges(context, request, thickness) };
  for (const quality of [TESSELLATION_QUALITY.preview, TESSELLATION_QUALITY.final]) {
    const mesh = meshSolid(context, opened, quality);
    const depth = mesh ? deepEnough(mesh, context.boundsOf(shape), thickness) : Infinity;
    if (depth === null) return false;
    // Else a finer mesh may tell.
    if (depth > thickness + 2 * (mesh?.error ?? 0)) return true;
  }
  return true;
}

/** How deep a place lies that may be in a room; null where surely none does. */
function deepEnough({ skin, walled, error }: MeshedSolid, bounds: Box3, thickness: number): number | null {
  const parts = [bounds];
  for (let count = 0; count < MOST_PARTS; count++) {
    const part = parts.pop();
    if (!part) return null;
    const centre = boxCentre(part);
    const reach = vecDistance(part[0], part[1]) / 2 + error;
    const depth = distanceToTree(walled, ...centre);
    if (depth + reach < thickness) continue;
    const outside = isInsideByRays(skin, ...centre) ? 0 : distanceToTree(skin, ...centre);
    // Twice the error, or the search would close in on a place where just one decides.
    if (outside <= error && depth + 2 * error >= thickness) return depth;
    if (outside <= reach) parts.push(...halvesOf(part));
  }
  return Infinity;
}

/**
 * Whether there surely is no room for a wall anywhere behind one of the faces that count, as in a tooth thinner than two
 * walls.
 */
export function losesWall(
  context: KernelContext,
  request: Hollowing,
  thickness: number,
  counts: (face: FaceRecord) => boolean = () => true,
): boolean {
  const mesh = meshSolid(context, request);
  if (!mesh) return false;
  return request.solid.faces.some((record, index) => {
    const face = request.openFaces.has(index) || !counts(record) ? undefined : mesh.faces[index];
    return face !== undefined && !hasRoom(mesh, face, thickness);
  });
}

/** Whether none of the places is nearer to the walled faces than that, as far as their meshes tell. */
export function keepsAway(
  context: KernelContext,
  request: Hollowing,
  places: readonly Vec3[],
  distance: number,
): boolean {
  const mesh = meshSolid(context, request);
  return !mesh || places.every((place) => distanceToTree(mesh.walled, ...place) > distance - mesh.error);
}

/**
 * Those of the faces whose walls are more than the walls beside them would be without them, as behind a groove: somewhere
 * they alone keep the room away.
 */
export function wallsThatStandOut(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
  faces: readonly number[],
  thickness: number,
): ReadonlySet<number> {
  const mesh =
    faces.length === 0 ? null : meshSolid(context, { solid, openFaces: new Set() }, TESSELLATION_QUALITY.final);
  if (!mesh) return new Set();
  const { oc, topologyOf } = context;
  const topology = topologyOf(solid.shape);
  const trees = new Map<number, TriangleTree>();
  const treeOf = (index: number): TriangleTree | undefined => {
    const [known, face] = [trees.get(index), mesh.faces[index]];
    if (known || !face) return known;
    const tree = buildTriangleTree(face);
    trees.set(index, tree);
    return tree;
  };
  const standsOut = (index: number): boolean => {
    const beside = adjacentFaceIndices(topology, index).filter((other) => !openFaces.has(other));
    const others = beside.flatMap((other) => treeOf(other) ?? []);
    const face = mesh.faces[index];
    const parts = face ? [...partsOfMesh(face, thickness / 2)] : [];
    const places = parts.map((part) => {
      const place = placeBehind(part, thickness);
      return { place, depth: Math.min(...others.map((other) => distanceToTree(other, ...place))) };
    });
    const [deepest] = places.toSorted((a, b) => b.depth - a.depth);
    if (!deepest || others.length === 0 || deepest.depth < thickness - mesh.error) return false;
    // Meshes can't tell by how little.
    const exact = topology.faces.filter((_, other) => beside.includes(other));
    return pointToShapeDistance(oc, deepest.place, compoundOf(oc, exact)) > thickness + OFFSET_TOLERANCE;
  };
  return new Set(faces.filter(standsOut));
}

/** The triangles of the face are halved until behind each other walls are sure to be nearer than this one. */
function hasRoom({ skin, walled, error }: MeshedSolid, face: FaceMesh, thickness: number): boolean {
  const parts = [...trianglesOf(face)];
  for (let count = 0; count < MOST_PARTS_OF_FACE; count++) {
    const part = parts.pop();
    if (!part) return false;
    const centre = vecMean(part);
    const reach = Math.max(...part.map((corner) => vecDistance(centre, corner))) + error;
    const place = placeBehind(part, thickness);
    const depth = distanceToTree(walled, ...place);
    if (depth + reach < thickness) continue;
    const outside = isInsideByRays(skin, ...place) ? 0 : distanceToTree(skin, ...place);
    if (outside <= error && depth + 2 * error >= thickness) return true;
    if (outside > reach) continue;
    parts.push(...halvesOfTriangle(part));
  }
  return true;
}

/** As deep behind the middle of a triangle. */
export function placeBehind([a, b, c]: Triangle, depth: number): Vec3 {
  const normal = vecNormalize(vecCross(vecSub(b, a), vecSub(c, a)));
  return vecSub(vecMean([a, b, c]), vecScale(normal, depth));
}

/** A round edge that its wall would swallow goes with the opening beside it, and then keeps no room from coming near. */
function withSwallowedEdges(
  context: KernelContext,
  { solid, openFaces }: Hollowing,
  thickness: number,
): ReadonlySet<number> {
  const topology = context.topologyOf(solid.shape);
  const opened = new Set(openFaces);
  // It grows while it is walked through.
  for (const index of opened) {
    for (const edge of topology.faceEdges[index] ?? []) {
      const beyond = faceBeyond(topology, edge, index);
      const face = topology.faces[beyond];
      const isSmooth = face && !opened.has(beyond) && convexityOfEdge(context, solid, edge) === "smooth";
      if (isSmooth && turnsInsideOut(context.oc, face, -thickness)) opened.add(beyond);
    }
  }
  return opened;
}

/** Across its longest side. */
function halvesOf([min, max]: Box3): readonly Box3[] {
  const size = boxSize([min, max]);
  const axis = size.indexOf(Math.max(...size));
  const middle = vecMix(min, max, 0.5);
  const toMiddle = ([x, y, z]: Vec3): Vec3 => [
    axis === 0 ? middle[0] : x,
    axis === 1 ? middle[1] : y,
    axis === 2 ? middle[2] : z,
  ];
  return [
    [min, toMiddle(max)],
    [toMiddle(min), max],
  ];
}
