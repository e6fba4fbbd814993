import { anyPerpendicular, vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { boxDistance } from "#foundation/geometry/box3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import type { Line } from "../../direct/axis-line.ts";
import { BodyEdit } from "../../direct/body-edit.ts";
import { detectRoundFeature, type RoundFeature, type RoundSegment } from "../../direct/round/detect-round-feature.ts";
import type { Oc, TopoDS_Shape } from "../../library/oc.ts";
import { nearestPlaces } from "../../library/shape-distance.ts";
import { compoundOf } from "../../library/shapes.ts";
import type { BodyRecord, EvaluationState } from "../../model/evaluation-state.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import { adjacentFaceIndices } from "../../topology/adjacent-faces.ts";
import { keyNewShapeBy } from "../pieces/key-new-shape.ts";
import { polygonFace, rodOf, turnOf } from "../solids/prisms-and-turns.ts";

import { requireHollow, type WallOptions } from "./hollow-solid.ts";
import type { Hollowing } from "./read-shell.ts";
import { withoutFaces } from "./without-faces.ts";

/** In millimetres. Walls that would only touch along a line overlap by so much, as no solid may touch itself. */
const OVERLAP = 1e-3;

/**
 * Hollows the solid without the round holes whose walls run into others, which the library can't build, and adds those
 * walls afterwards. Null when there are no such holes, or when they can't be taken off.
 */
export async function shellRoundHoles(
  context: KernelContext,
  state: EvaluationState,
  body: BodyRecord,
  request: Hollowing,
  options: WallOptions,
  hollow: (request: Hollowing) => Promise<BodyRecord>,
): Promise<BodyRecord | null> {
  const { featureId, thickness } = options;
  const edit = new BodyEdit(
    { context, state, featureId, label: "Shell" },
    { ...body, ...request.solid },
    (key) => key,
    0,
  );
  const holes = holesIn(edit, request.openFaces).flatMap(({ axis, segments }) => {
    const walls = segments.map((segment) => ({
      segment,
      gaps: gapsAround(edit, request.openFaces, segments, segment, 2 * thickness + OVERLAP),
    }));
    const meetsOthers = walls.some(({ gaps }) => gaps.length > 0);
    return meetsOthers ? [{ axis, walls }] : [];
  });
  const removed = new Set(holes.flatMap(({ walls }) => walls.flatMap(({ segment }) => segment.faces)));
  const bare = removed.size > 0 && (await withoutFaces(context, state, request, removed, featureId));
  if (!bare) return null;

  const shell = await hollow(bare);
  for (const { axis, walls } of holes) {
    for (const { segment, gaps } of walls) {
      if (segment.surface === "plane") continue;
      const touches = gaps.some((gap) => Math.abs(gap - 2 * thickness) < OVERLAP);
      const core = coreOf(context.oc, axis, segment, thickness + (touches ? OVERLAP : 0));
      const key = `${featureId}:inner:${stripDuplicateSuffix(segment.name.key)}`;
      const wall = keyNewShapeBy(context, core, () => key);
      context.combine(shell, wall, "join", featureId, state.featureOrder);
    }
  }
  context.combine(shell, request.solid, "intersect", featureId, state.featureOrder);
  requireHollow(context, request.solid, shell.shape, options);
  return shell;
}

/**
 * The part of a hole together with the wall round it. It is longer by that wall, so that it also makes the wall of a
 * floor; whoever joins it cuts off what stands out of the solid.
 */
function coreOf(oc: Oc, { point, dir }: Line, { from, to }: RoundSegment, thickness: number): TopoDS_Shape {
  const at = (t: number) => vecAdd(point, vecScale(dir, t));
  const [start, end] = [from.t - thickness, to.t + thickness];
  const slope = (to.radius - from.radius) / (to.t - from.t);
  if (slope === 0) return rodOf(oc, at(start), dir, from.radius + thickness, end - start);
  const radiusAt = (t: number) => Math.max(0, from.radius + slope * (t - from.t) + thickness * Math.hypot(1, slope));
  const radial = anyPerpendicular(dir);
  const outline = [at(start), at(end), ...[end, start].map((t) => vecAdd(at(t), vecScale(radial, radiusAt(t))))];
  return turnOf(oc, polygonFace(oc, outline), point, dir);
}

/** Whether the part is a wall that goes straight on, a floor, or a countersink at the hole's mouth. */
function canHaveCore({ surface, from, to }: RoundSegment, index: number, { length }: readonly RoundSegment[]): boolean {
  if (surface !== "cone") return true;
  return Math.min(from.radius, to.radius) > 0 && index === (from.radius > to.radius ? 0 : length - 1);
}

/** The holes whose walls can be added on their own, and that are not to be opened. */
function holesIn(edit: BodyEdit, openFaces: ReadonlySet<number>): readonly RoundFeature[] {
  const found: RoundFeature[] = [];
  const seen = new Set<number>();
  for (const [index, { surface }] of edit.body.faces.entries()) {
    if (surface !== "cylinder" || seen.has(index)) continue;
    const feature = detectRoundFeature(edit, index);
    if (!feature || feature.convex) continue;
    const faces = feature.segments.flatMap((segment) => segment.faces);
    for (const face of faces) seen.add(face);
    if (feature.segments.every(canHaveCore) && !faces.some((face) => openFaces.has(face))) found.push(feature);
  }
  return found;
}

/** How far the walls that are nearer than `reach` are from this part of a hole, but for those that begin at the hole. */
function gapsAround(
  { context: { oc, boundsOf }, topology }: BodyEdit,
  openFaces: ReadonlySet<number>,
  hole: readonly RoundSegment[],
  part: RoundSegment,
  reach: number,
): readonly number[] {
  const own = hole.flatMap(({ faces }) => faces);
  const beside = new Set([...own, ...own.flatMap((face) => adjacentFaceIndices(topology, face)), ...openFaces]);
  const shape = compoundOf(
    oc,
    topology.faces.filter((_, index) => part.faces.includes(index)),
  );
  const box = boundsOf(shape);
  // Measuring takes long between round faces.
  return topology.faces
    .filter((other, index) => !beside.has(index) && boxDistance(box, boundsOf(other)) < reach)
    .map((other) => nearestPlaces(oc, shape, other)?.Value() ?? Infinity)
    .filter((gap) => gap < reach);
}
