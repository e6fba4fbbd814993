import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isInsideByRays } from "#foundation/geometry/triangles/tree/inside-by-rays.ts";
import { defeature } from "#kernel/direct/defeature.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { adjacentFaceIndices, faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import { meshSolid, type MeshedSolid } from "../meshed-solid.ts";
import type { Hollowing } from "../read-shell.ts";

import { editHollowing, marksOf } from "./edit-hollowing.ts";

/** In radii. How far a filled edge runs on into what it ends at, as into a tower. */
const REACH = 2;
const SAME_DIRECTION = 1 - 1e-9;
/** What can be taken off at all takes about a second. */
const PART_OF_WORK = 0.1;

/** The faces with which that failed: another way to build the walls asks again, after seconds of search. */
const failed = new WeakMap<Hollowing, string>();

/**
 * The request for the solid without these roundings, where some of them run along straight edges up to a round tower that
 * has a rounded foot. The library can't take off the faces where both meet, unless the straight edges are filled before.
 */
export async function withFilledEdges(
  context: KernelContext,
  state: EvaluationState,
  request: Hollowing,
  removed: ReadonlySet<number>,
  featureId: string,
): Promise<Hollowing | null> {
  const { solid } = request;
  const faces = [...removed].join(" ");
  if (failed.get(request) === faces) return null;
  const feet = feetBeside(context, solid, removed);
  const mesh = feet.size > 0 ? meshSolid(context, { solid, openFaces: new Set() }) : null;
  if (!mesh) return null;
  const marks = marksOf(solid, featureId);
  const left = new Set(feet);
  const rods: NamedShape[] = [];
  for (const index of removed) {
    const rod = rodAlong(context, solid, index, mesh, (side) => marks[side] ?? `${featureId}:new`);
    if (rod) rods.push(rod);
    else left.add(index);
  }
  if (rods.length === 0) return null;
  const filled = await editHollowing(context, state, request, featureId, async (edit) => {
    for (const rod of rods) edit.combine(rod, "join");
    const isLeft = (index: number): boolean => left.has(marks.indexOf(edit.keyAt(index)));
    return defeature(edit, [...edit.body.faces.keys()].filter(isLeft), PART_OF_WORK);
  });
  if (!filled) failed.set(request, faces);
  return filled;
}

/** The roundings of feet at which these end, and the faces where both meet; none without such feet. */
export function feetBeside(
  context: KernelContext,
  solid: NamedShape,
  roundings: ReadonlySet<number>,
): ReadonlySet<number> {
  const topology = context.topologyOf(solid.shape);
  const found = new Set<number>();
  const isFoot = (index: number) => solid.faces[index]?.surface === "torus";
  const addBeside = (index: number): void => {
    for (const next of adjacentFaceIndices(topology, index)) {
      if (!roundings.has(next) && (isFoot(next) || solid.faces[next]?.surface === "other")) found.add(next);
    }
  };
  for (const index of roundings) addBeside(index);
  for (const index of found) addBeside(index);
  return [...found].some(isFoot) ? found : new Set();
}

/** What a rounding between two flat faces has taken off, and a little of what is behind it. */
function rodAlong(
  context: KernelContext,
  solid: NamedShape,
  index: number,
  { skin }: MeshedSolid,
  /** Its outer sides are flush with these faces; its others come to lie inside. */
  keyOf: (side: number) => string,
): NamedShape | null {
  const { oc, topologyOf } = context;
  const topology = topologyOf(solid.shape);
  const [face, id] = [topology.faces[index], solid.faces[index]?.id];
  if (!face || id?.type !== "cylinder" || !id.convex) return null;
  const smooth = (topology.faceEdges[index] ?? []).filter((edge) => convexityOfEdge(context, solid, edge) === "smooth");
  const sides = [...new Set(smooth.map((edge) => faceBeyond(topology, edge, index)))].flatMap((side) => {
    const normal = solid.faces[side]?.normal;
    return normal ? [{ side, normal }] : [];
  });
  const [first, second, third] = sides;
  if (!first || !second || third) return null;

  const surface = new oc.BRepAdaptor_Surface(face, true);
  const position = surface.Cylinder().Position();
  const [origin, axis] = [toVec3(position.Location()), toVec3(position.Direction())];
  const { radius } = id;
  const toCorner = vecScale(vecAdd(first.normal, second.normal), radius / (1 + vecDot(first.normal, second.normal)));
  const at = (offset: Vec3, height: number) => vecAdd(origin, vecAdd(offset, vecScale(axis, height)));
  const runsOn = (height: number): boolean => isInsideByRays(skin, ...at(toCorner, height));
  const [low, high] = [surface.FirstVParameter(), surface.LastVParameter()];
  const [below, above] = [low - REACH * radius, high + REACH * radius];
  const [from, to] = [runsOn(below) ? below : low, runsOn(above) ? above : high];
  const offsets = [vecScale(axis, 0), vecScale(first.normal, radius), toCorner, vecScale(second.normal, radius)];
  const section = polygonFace(
    oc,
    offsets.map((offset) => at(offset, from)),
  );
  return keyNewShapeBy(context, prismOf(oc, section, vecScale(axis, to - from)), ({ normal }) => {
    const flush = sides.find((side) => normal && vecDot(normal, side.normal) > SAME_DIRECTION);
    return keyOf(flush?.side ?? -1);
  });
}
