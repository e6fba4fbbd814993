import { vecAdd, vecCross, vecDistance, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { isFatalKernelError } from "../../../library/describe-error.ts";
import { curveEnds, sampleEdges } from "../../../library/edge-geometry.ts";
import type { TopoDS_Edge } from "../../../library/oc.ts";
import { pointToShapeDistance } from "../../../library/shape-distance.ts";
import { solidsOf } from "../../../library/shapes.ts";
import type { FeatureOrder } from "../../../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../../../model/kernel-context.ts";
import type { EdgeGeometry } from "../../../topology/edge-geometry.ts";
import { nameNewShapeBy } from "../../pieces/key-new-shape.ts";
import { polygonFace, prismOf, rodOf } from "../../solids/prisms-and-turns.ts";
import { isPlainFillet, rawEdges } from "../blend-options.ts";
import { namedBoolean } from "../named-boolean.ts";
import { isPlausible, plainBlend, sizeOf, type BlendFeature } from "../plain-blend.ts";
import type { SelectedEdges } from "../select-edges.ts";
import { tangentChains } from "../tangent-chains.ts";

import { below, postTop, type PostTop, type Wall } from "./post-top.ts";

/** In millimetres. */
const TOUCHING = 1e-5;

/**
 * Blends the upper edges of round posts that run into walls as high as themselves, where the library finds no end: as if
 * each post stood free, and only in front of its walls. Null where there are none, or that is not all that is wrong.
 */
export function blendPostsInWalls(
  feature: BlendFeature,
  featureOrder: FeatureOrder,
  context: KernelContext,
  selected: SelectedEdges,
): NamedShape | null {
  const { oc, isSolidValid } = context;
  const { body, topology, edges } = selected;
  const isEven = feature.kind === "fillet" ? isPlainFillet(feature) : (feature.mode ?? "equal") === "equal";
  if (!isEven) return null;
  try {
    const { chains } = tangentChains(oc, body.shape, rawEdges(topology, edges));
    const posts = chains.flatMap(
      (chain) => postTop(context, selected, chain.map(topology.edgeIndexOf), sizeOf(feature)) ?? [],
    );
    const others = edges.filter((edge) => !posts.some((post) => post.edges.includes(edge)));
    if (posts.length === 0 || meet(context, topology, posts, others)) return null;
    const start = others.length > 0 ? plainBlend(feature, featureOrder, context, { ...selected, edges: others }) : body;
    if (typeof start === "string") return null;
    const combined = namedBoolean(context, featureOrder, feature.id);
    let result: NamedShape = start;
    for (const post of posts) {
      const free = freePost(context, selected, post, 2 * sizeOf(feature));
      const blended = plainBlend(feature, featureOrder, context, free);
      if (typeof blended === "string") return null;
      const around = post.walls.reduce(
        (left, wall) => combined("cut", left, behindWall(context, post, wall)),
        combined("cut", free.body, blended),
      );
      result = combined("cut", result, pieceAt(context, around, rawEdges(topology, post.edges)));
    }
    return isSolidValid(result.shape) && isPlausible(feature, context, selected, result) ? result : null;
  } catch (error) {
    if (isFatalKernelError(oc, error)) throw error;
    // The failure of the plain operation says more.
    return null;
  }
}

/** Whether some of the other edges end where a post runs into its wall. */
function meet(
  { oc }: KernelContext,
  topology: SelectedEdges["topology"],
  posts: readonly PostTop[],
  others: readonly number[],
): boolean {
  const ends = rawEdges(topology, others).flatMap((edge) => curveEnds(oc, edge));
  const corners = posts.flatMap(({ walls }) => walls.map(({ point }) => point));
  return ends.some((end) => corners.some((corner) => vecDistance(end, corner) < TOUCHING));
}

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
