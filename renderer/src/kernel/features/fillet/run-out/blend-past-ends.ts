import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { nearestPlaces, pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { isPlausible, plainBlend, sizeOf, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { floorEnds, type FloorEnd } from "./floor-ends.ts";

/**
 * Blends the foot of a wall or a pin over the side of its floor, where the library finds no end: for the time being, the
 * floor gets a ledge there. Null where there is floor enough, or that is not all that is wrong.
 */
export function blendPastEnds(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { oc, topologyOf, isSolidValid } = context;
  const { body, topology, edges, listed } = selected;
  const size = sizeOf(feature);
  /** Where each edge of the step is after what was combined so far. */
  const found = new Map(edges.map((edge) => [edge, topology.edges[edge]]));
  const combined = (kind: BooleanKind, target: NamedShape, end: FloorEnd, block: Extent): NamedShape => {
    const nameOf = ({ normal }: { readonly normal: Vec3 | null }) =>
      kind === "fuse" && normal && vecDot(normal, end.floor.normal) > 0.5 ? end.floor : end.side;
    const tool = nameNewShapeBy(context, blockBeside(oc, end, size, block), nameOf);
    const { shape, history } = booleanWithHistory(oc, kind, target.shape, tool.shape);
    const sources = [target, { ...tool, reversed: kind === "cut" }];
    const faces = context.nameResult(shape, history, sources, featureOrder, () => `${feature.id}:new`);
    for (const [edge, raw] of found) {
      const [successor] = raw ? history.modified(raw) : [];
      if (successor) found.set(edge, oc.TopoDS.Edge(successor));
    }
    history.free();
    return { shape, faces };
  };
  return unlessItFails(context, () => {
    const ends = floorEnds(context, selected, size);
    const isFree = (end: FloorEnd): boolean => {
      const space = blockBeside(oc, end, size, { from: size / 100, height: 2 * size });
      return (nearestPlaces(oc, body.shape, space)?.Value() ?? 0) > size / 200;
    };
    if (ends.length === 0 || !ends.every(isFree)) return null;

    const roomy = ends.reduce<NamedShape>((grown, end) => combined("fuse", grown, end, { from: 0, height: 0 }), body);
    const after = topologyOf(roomy.shape);
    const findAgain = (edge: number): number => {
      const raw = found.get(edge);
      return raw ? after.edgeIndexOf(raw) : -1;
    };
    const again = [...new Set(edges.map(findAgain))];
    if (again.includes(-1)) return null;
    const blended = plainBlend(feature, featureOrder, context, {
      body: { ...body, ...roomy },
      topology: after,
      edges: again,
      listed: listed.map(findAgain),
    });
    if (typeof blended === "string") return null;
    const result = ends.reduce((cut, end) => combined("cut", cut, end, { from: 0, height: 2 * size }), blended);
    // An edge that ran along the side went into the ledge, and came back as it was.
    const surface = compoundOf(oc, topologyOf(result.shape).faces);
    const isLeft = (edge: number): boolean => {
      const { midpoint } = topology.edgeGeoms[edge] ?? {};
      return !!midpoint && pointToShapeDistance(oc, midpoint, surface) < size / 100;
    };
    const isDone = isSolidValid(result.shape) && !edges.some(isLeft);
    return isDone && isPlausible(feature, context, selected, result) ? result : null;
  });
}

interface Extent {
  /** From the side outwards. */
  readonly from: number;
  /** Above the floor. */
  readonly height: number;
}

/** A block outside the side, as long as the blend may stand out there. */
function blockBeside(
  oc: Oc,
  { floor, side, point, along, reach: [back, ahead] }: FloorEnd,
  size: number,
  { from, height }: Extent,
): TopoDS_Shape {
  const at = (onwards: number, up: number): Vec3 =>
    [vecScale(along, onwards), vecScale(side.normal, from), vecScale(floor.normal, up)].reduce(vecAdd, point);
  const base = polygonFace(oc, [at(-back, -size), at(ahead, -size), at(ahead, height), at(-back, height)]);
  return prismOf(oc, base, vecScale(side.normal, 2 * size));
}
