import {
  anyPerpendicular,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecNegate,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Edge } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { unlessItFails } from "#kernel/model/unless-it-fails.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, prismOf, rodOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { endsOfEdges, rawEdges } from "#kernel/topology/raw-edges.ts";
import { tangentChains } from "#kernel/topology/tangent-chains.ts";

import { namedBoolean } from "../../combine/named-boolean.ts";
import { isPlainFillet } from "../blend-options.ts";
import { findLongerEdges } from "../find-longer-edges.ts";
import { isPlausible, plainBlend, sizeOf, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { below, postTop, type PostTop, type Wall } from "./post-top.ts";

/** In millimetres. */
const TOUCHING = 1e-5;

/**
 * Blends the upper edges of round posts that run into walls as high as themselves, where the library finds no end: as if
 * each post stood free, and only in front of its walls. Null where there are none, or that is not all that is wrong.
 */
export function blendPostsInWalls(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { oc, isSolidValid } = context;
  const { body, topology, edges } = selected;
  const isEven = feature.kind === "fillet" ? isPlainFillet(feature) : (feature.mode ?? "equal") === "equal";
  if (!isEven) return null;
  const blend = (on: SelectedEdges): NamedShape => {
    const blended = plainBlend(feature, featureOrder, context, on);
    if (typeof blended === "string") throw new Error("A part of the blend could not be built");
    return blended;
  };
  const combined = namedBoolean(context, featureOrder, feature.id);
  return unlessItFails(context, () => {
    const { chains } = tangentChains(oc, body.shape, rawEdges(topology, edges));
    const posts = chains.flatMap(
      (chain) => postTop(context, selected, chain.map(topology.edgeIndexOf), sizeOf(feature)) ?? [],
    );
    if (posts.length === 0) return null;
    const others = edges.filter((edge) => !posts.some((post) => post.edges.includes(edge)));
    const rim = edgesFrom(context, topology, posts, others);
    const rimEnds = endsOfEdges(oc, topology, rim);
    const isInRim = ({ walls }: PostTop): boolean =>
      walls.every(({ point }) => rimEnds.some((end) => vecDistance(end, point) < TOUCHING));
    const tops = posts.map(({ top }) => top);
    const isLevel = (edge: number): boolean =>
      topology.edgeFaces[edge]?.some((face) => tops.some((top) => top === body.faces[face])) === true;
    if (!rim.every(isLevel) || !posts.every((post) => post.endsAtWalls || isInRim(post))) return null;
    const apart = others.filter((edge) => !rim.includes(edge));
    const start = apart.length > 0 ? blend({ ...selected, edges: apart }) : body;
    const inFront = (post: PostTop, shape: NamedShape): NamedShape =>
      post.walls.reduce((left, wall) => combined("cut", left, behindWall(context, post, wall)), shape);

    let result: NamedShape = start;
    const free = posts.map((post) => ({ post, rod: freePost(context, selected, post, 2 * sizeOf(feature)) }));
    if (rim.length === 0) {
      for (const { post, rod } of free) {
        const around = inFront(post, combined("cut", rod.body, blend(rod)));
        result = combined("cut", result, pieceAt(context, around, rawEdges(topology, post.edges)));
      }
    } else {
      // The walls' own edges run on behind the posts, which are then put back. A round corner needs ground there first.
      for (const { post, rod } of free) {
        const ground = groundOf(context, post, 2 * sizeOf(feature));
        result = combined("fuse", result, combined("cut", ground, inFront(post, ground)));
        result = combined("cut", result, inFront(post, rod.body));
      }
      const longer = findLongerEdges(context, { ...selected, edges: rim }, result);
      if (!longer || !posts.every((post) => isWhole(topology, post, posts))) return null;
      result = combined("common", blend(longer), start);
      for (const { rod } of free) result = combined("fuse", result, combined("common", blend(rod), start));
    }
    return isSolidValid(result.shape) && isPlausible(feature, context, selected, result) ? result : null;
  });
}

/** Those of the other edges that lead on from where the posts run into their walls, from corner to corner. */
function edgesFrom(
  { oc }: KernelContext,
  topology: SelectedEdges["topology"],
  posts: readonly PostTop[],
  others: readonly number[],
): readonly number[] {
  const reached = posts.flatMap(({ walls }) => walls.map(({ point }) => point));
  const found = new Set<number>();
  const endsOf = new Map(others.map((edge) => [edge, endsOfEdges(oc, topology, [edge])]));
  for (const point of reached) {
    for (const [edge, ends] of endsOf) {
      if (found.has(edge) || !ends.some((end) => vecDistance(end, point) < TOUCHING)) continue;
      found.add(edge);
      reached.push(...ends);
    }
  }
  return [...found];
}

/** Whether all that is free of the post's upper edge is blended. */
const isWhole = ({ edgeGeoms }: SelectedEdges["topology"], post: PostTop, posts: readonly PostTop[]): boolean =>
  edgeGeoms.every(
    ({ center, radius }, edge) =>
      !center ||
      vecDistance(center, post.center) > TOUCHING ||
      Math.abs((radius ?? 0) - post.radius) > TOUCHING ||
      posts.some(({ edges }) => edges.includes(edge)),
  );

/** The upper part of the post as a rod of its own. */
function freePost(context: KernelContext, selected: SelectedEdges, post: PostTop, length: number): SelectedEdges {
  const shape = rodOf(context.oc, below(post, length), post.axis, post.radius, length);
  const rod = nameNewShapeBy(context, shape, ({ normal }) => (normal ? post.top : post.side));
  const topology = context.topologyOf(shape);
  const isRim = ({ center }: EdgeGeometry) => !!center && vecDistance(center, post.center) < TOUCHING;
  const rim = topology.edgeGeoms.findIndex(isRim);
  const listed = selected.listed.map((edge) => (post.edges.includes(edge) ? rim : -1));
  return { body: { ...selected.body, ...rod }, topology, edges: [rim], listed };
}

/** The post's upper part as a square block, with two sides along its first wall. */
function groundOf(context: KernelContext, post: PostTop, length: number): NamedShape {
  const { axis, center, radius, walls, top, side } = post;
  const out = vecScale(walls[0]?.normal ?? anyPerpendicular(axis), radius);
  const across = vecCross(axis, out);
  const corners = [vecAdd(out, across), vecSub(across, out), vecNegate(vecAdd(out, across)), vecSub(out, across)];
  const base = polygonFace(
    context.oc,
    corners.map((corner) => vecAdd(center, corner)),
  );
  return nameNewShapeBy(context, prismOf(context.oc, base, vecScale(axis, -length)), ({ normal }) =>
    normal && vecDot(normal, axis) > 0.5 ? top : side,
  );
}

/** Of what the blend removes all round, the piece at the edge: behind the post there may be more in a corner of the walls. */
function pieceAt({ oc, topologyOf }: KernelContext, { shape, faces }: NamedShape, edges: readonly TopoDS_Edge[]) {
  const [place] = sampleEdges(oc, edges, 3).slice(1);
  const piece = solidsOf(oc, shape).find((solid) => !!place && pointToShapeDistance(oc, place, solid) < TOUCHING);
  if (!piece) throw new Error("The blend of a free post removes nothing at its edge");
  const { faceIndexOf } = topologyOf(shape);
  return { shape: piece, faces: topologyOf(piece).faces.flatMap((face) => faces[faceIndexOf(face)] ?? []) };
}

/** All of the post that may lie behind the plane of the wall. */
function behindWall(context: KernelContext, { axis, radius }: PostTop, { face, normal, point }: Wall): NamedShape {
  const [across, up] = [vecScale(vecCross(axis, normal), 3 * radius), vecScale(axis, 3 * radius)];
  const at = (sideways: number, upwards: number): Vec3 =>
    [vecScale(across, sideways), vecScale(up, upwards)].reduce(vecAdd, point);
  const base = polygonFace(context.oc, [at(-1, -1), at(1, -1), at(1, 1), at(-1, 1)]);
  const block = prismOf(context.oc, base, vecScale(normal, -3 * radius));
  return nameNewShapeBy(context, block, () => face);
}
