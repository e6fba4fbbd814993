import { vecAdd, vecDot, vecScale } from "#foundation/basics/math/vec3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { areParallel, positionAlong } from "#kernel/direct/axis-line.ts";
import { defeatureWithHistory } from "#kernel/direct/defeature.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, edgesOf, explore } from "#kernel/library/shapes.ts";
import { convexityOfEdge, type EdgeConvexity } from "#kernel/measures/edge-convexity.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { liesOnFaceSurface } from "#kernel/naming/face-identity.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { prismOf, rodOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";
import { sameEdgeIn } from "#kernel/topology/same-edge.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import { closeHoles } from "../overflow/close-holes.ts";
import { sizeOf, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

export interface ClosedBody {
  readonly solid: NamedShape;
  /** What makes the holes again where the blend covers them. */
  readonly drills: () => readonly NamedShape[];
  /** What bears the bosses where the blend takes their ground away. */
  readonly posts: () => readonly NamedShape[];
}

/** In sizes of the blend, how near to its edges a hole is in its way. */
const NEAR = 2;
/** There are other ways left to try. */
const PART_OF_WORK = 0.1;

/**
 * The body without the holes in the faces beside the edges; then without the bosses on these faces; and then without the
 * holes that break out through a side.
 */
export async function* withoutHoles(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  { body, topology, edges }: SelectedEdges,
): AsyncGenerator<ClosedBody> {
  const { oc, topologyOf, nameResult } = context;
  const chain = tangentChains(oc, body.shape, rawEdges(topology, edges)).chains.flat().map(topology.edgeIndexOf);
  const beside = new Set(chain.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  const reach = NEAR * sizeOf(feature);
  const named = (source: NamedShape, { shape, history }: OperationResult): NamedShape => {
    const faces = nameResult(shape, history, [source], featureOrder, () => `${feature.id}:new`);
    history.free();
    return { shape, faces };
  };

  const close = (withBosses: boolean): ClosedBody & { readonly removed: number } => {
    const closed = closeHoles(context, body.shape, beside, chain, withBosses);
    const removed = new Set(topology.faces.flatMap((face, index) => (closed?.history.isDeleted(face) ? index : [])));
    const shaftsAt = (rim: EdgeConvexity) => () =>
      [...beside].flatMap((face) => shaftsFrom(context, body, face, removed, rim, reach));
    const solid = closed ? named(body, closed) : body;
    return { solid, drills: shaftsAt("convex"), posts: shaftsAt("concave"), removed: removed.size };
  };
  const [undrilled, bare] = [close(false), close(true)];
  if (undrilled.removed > 0) yield undrilled;
  if (bare.removed > undrilled.removed) yield bare;

  const { solid, drills, posts } = undrilled;
  const left = topologyOf(solid.shape);
  const kept = new Set(chain.flatMap((edge) => left.edgeFaces[sameEdgeIn(topology, edge, left)] ?? []));
  const holes = brokenHoles(context, solid, kept, compoundOf(oc, rawEdges(topology, chain)), reach);
  if (holes.length === 0) return;
  const walls = new Set(holes.flatMap(({ faces }) => faces));
  const raw = left.faces.filter((_, index) => walls.has(index));
  const filled = await defeatureWithHistory(context, solid.shape, raw, PART_OF_WORK, 1);
  if (!filled) return;
  yield { solid: named(solid, filled), drills: () => [...drills(), ...holes.map(({ rod }) => rod())], posts };
}

/** The space above the holes of a flat face that were closed, or that below the bosses that were taken off. */
function shaftsFrom(
  context: KernelContext,
  body: NamedShape,
  mouth: number,
  removed: ReadonlySet<number>,
  kind: EdgeConvexity,
  length: number,
): readonly NamedShape[] {
  const { oc, topologyOf } = context;
  const topology = topologyOf(body.shape);
  const [face, normal] = [topology.faces[mouth], body.faces[mouth]?.normal];
  if (!face || !normal) return [];
  return [...explore(oc, face, "TopAbs_WIRE")].flatMap((rim) => {
    const edges = edgesOf(oc, rim).map(topology.edgeIndexOf);
    const walls = edges.map((edge) => faceBeyond(topology, edge, mouth));
    const isWanted = edges.every((edge) => convexityOfEdge(context, body, edge) === kind);
    if (!isWanted || !walls.every((wall) => removed.has(wall))) return [];
    const base = new oc.BRepBuilderAPI_MakeFace(oc.TopoDS.Wire(rim), true).Face();
    return namedAfter(context, body, walls, prismOf(oc, base, vecScale(normal, kind === "convex" ? length : -length)));
  });
}

interface BrokenHole {
  /** Its wall and its floor. */
  readonly faces: readonly number[];
  /** As long as the hole, and longer where that is open. */
  readonly rod: () => NamedShape;
}

/** Drilled holes near the edges to blend; those in the midst of a face are closed by now. */
function brokenHoles(
  context: KernelContext,
  body: NamedShape,
  /** The faces beside the edges to blend. */
  kept: ReadonlySet<number>,
  chain: TopoDS_Shape,
  reach: number,
): readonly BrokenHole[] {
  const { oc, topologyOf } = context;
  const topology = topologyOf(body.shape);
  return body.faces.flatMap(({ id }, wall): BrokenHole | readonly [] => {
    const raw = topology.faces[wall];
    if (!raw || id.type !== "cylinder" || id.convex || kept.has(wall)) return [];
    const borders = (topology.faceEdges[wall] ?? []).filter((edge) => topology.edgeFaces[edge]?.length === 2);
    const kinds = borders.map((edge) => convexityOfEdge(context, body, edge));
    if (kinds.includes("smooth") || (nearestPlaces(oc, raw, chain)?.Value() ?? Infinity) > reach) return [];
    const floors = borders.flatMap((edge, at) => (kinds[at] === "concave" ? faceBeyond(topology, edge, wall) : []));
    const isFloor = (face: number): boolean => {
      const normal = body.faces[face]?.normal;
      return !!normal && !kept.has(face) && areParallel(normal, id.axis);
    };
    if (!floors.every(isFloor)) return [];
    const axis = { point: id.point, dir: id.axis };
    const positions = sampleEdges(oc, rawEdges(topology, borders)).map((point) => positionAlong(axis, point));
    const [low, high] = [Math.min(...positions), Math.max(...positions)];
    const ways = floors.map((face) => vecDot(body.faces[face]?.normal ?? id.axis, id.axis));
    const from = ways.some((way) => way > 0) ? low : low - reach;
    const to = ways.some((way) => way < 0) ? high : high + reach;
    const rod = () => {
      const shape = rodOf(oc, vecAdd(id.point, vecScale(id.axis, from)), id.axis, id.radius, to - from);
      return namedAfter(context, body, [wall, ...floors], shape);
    };
    return { faces: [...new Set([wall, ...floors])], rod };
  });
}

/** Names the faces of a tool after those of the body that lie on the same surfaces. */
function namedAfter(
  context: KernelContext,
  body: NamedShape,
  walls: readonly number[],
  tool: TopoDS_Shape,
): NamedShape {
  const { oc, topologyOf } = context;
  const records = walls.flatMap((wall) => body.faces[wall] ?? []);
  return keyNewShapeBy(context, tool, (_, position) => {
    const raw = topologyOf(tool).faces[position];
    const wall = raw && records.find(({ id }) => liesOnFaceSurface(id, faceMidNormal(oc, raw).point));
    return stripDuplicateSuffix(wall?.key ?? "");
  });
}
