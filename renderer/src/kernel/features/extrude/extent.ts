import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExtrudeExtent, ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceInPlane } from "#kernel/references/face-in-plane.ts";
import { requireBody } from "#kernel/references/require-body.ts";

/** Where an extrusion begins and ends, in millimetres along the normal from the profile's plane. */
export interface Span {
  readonly from: number;
  /** Not below `from`. */
  readonly to: number;
}

/** What cuts an extrusion off that was made longer than needed. */
export type Trim =
  | { readonly kind: "plane"; readonly point: Vec3; readonly normal: Vec3 }
  | { readonly kind: "body"; readonly body: BodyRecord };

export interface Extent {
  readonly span: Span;
  readonly trim?: Trim;
}

/** What is extruded: profiles in one plane. */
export interface ExtrudedProfiles {
  readonly normal: Vec3;
  /** Any point of the plane. */
  readonly point: Vec3;
  /** Points around the profiles. */
  readonly outline: readonly Vec3[];
  readonly faces: readonly TopoDS_Shape[];
}

type Services = Pick<KernelContext, "oc" | "topologyOf" | "boundsOf" | "resolveFace" | "noteMoved">;
type Target = Extract<ExtrudeExtent, { kind: "toObject" }>["target"];

/** How far an extrusion goes beyond the farthest point that it has to reach. */
const EXTENT_MARGIN = 1;

export const directionOf = ({ symmetric, distance }: Pick<ExtrudeFeature, "symmetric" | "distance">): 1 | -1 =>
  !symmetric && distance < 0 ? -1 : 1;

export function extrudeExtent(
  context: Services,
  state: EvaluationState,
  feature: ExtrudeFeature,
  profiles: ExtrudedProfiles,
): Extent {
  const { extent = { kind: "distance" }, distance2 = 0, startOffset = 0 } = feature;
  if (!Number.isFinite(startOffset)) throw new FeatureError("Start offset must be a number");
  if (!(distance2 >= 0)) throw new FeatureError("The second side distance must be zero or positive");
  if (extent.kind === "distance") return { span: spanOfDepth(feature, Math.abs(feature.distance)) };
  if (extent.kind === "throughAll") return { span: throughAllSpan(context, state, feature, profiles) };
  if (feature.symmetric) throw new FeatureError("To Object extrudes one side; turn Symmetric off");
  return extentToObject(context, state, feature, extent.target, profiles);
}

/** By the depth from the start plane in the direction of the extrusion, and by its second side against it. */
function spanOfDepth(feature: ExtrudeFeature, depth: number): Span {
  const { symmetric, distance2 = 0, startOffset = 0 } = feature;
  const ahead = directionOf(feature) * depth;
  const behind = -directionOf(feature) * (symmetric ? depth : distance2);
  const [from, to] = [startOffset + Math.min(ahead, behind), startOffset + Math.max(ahead, behind)];
  // The library would never come back from an endless solid.
  if (!Number.isFinite(to - from)) throw new FeatureError("The distance is too large");
  return { from, to };
}

function throughAllSpan(
  { boundsOf }: Services,
  { bodies }: EvaluationState,
  feature: ExtrudeFeature,
  profiles: ExtrudedProfiles,
): Span {
  if (bodies.size === 0) throw new FeatureError("Through All needs a body to extrude through");
  const { symmetric, startOffset = 0 } = feature;
  const heights = Array.from(bodies.values(), ({ shape }) => heightsOf(boundsOf(shape), profiles));
  const { from, to } = rangeOf([startOffset, ...heights.flatMap((span) => [span.from, span.to])]);
  if (symmetric) return { from: from - EXTENT_MARGIN, to: to + EXTENT_MARGIN };
  const depth = directionOf(feature) > 0 ? to - startOffset : startOffset - from;
  if (depth <= MIN_FEATURE_SIZE) {
    throw new FeatureError("Through All: there is no body on this side of the profile; flip the direction");
  }
  return spanOfDepth(feature, depth + EXTENT_MARGIN);
}

/** The heights above the profiles' plane between which the box lies. */
const heightsOf = (box: readonly [min: Vec3, max: Vec3], { normal, point }: ExtrudedProfiles): Span =>
  rangeOf(cornersOf(box).map((corner) => vecDot(normal, vecSub(corner, point))));

function rangeOf(values: readonly number[]): Span {
  let [from, to] = [Infinity, -Infinity];
  for (const value of values) {
    from = Math.min(from, value);
    to = Math.max(to, value);
  }
  return { from, to };
}

const cornersOf = ([min, max]: readonly [min: Vec3, max: Vec3]): readonly Vec3[] => boxCorners({ min, max });

function extentToObject(
  context: Services,
  state: EvaluationState,
  feature: ExtrudeFeature,
  target: Target,
  profiles: ExtrudedProfiles,
): Extent {
  const body = requireBody(state, target.kind === "face" ? target.face.bodyId : target.bodyId);
  if (target.kind === "face") {
    const { normal, centroid } = faceInPlane(context, state, target.face);
    if (normal) return extentToPlane(context, feature, { point: centroid, normal }, profiles);
  }
  const { startOffset = 0 } = feature;
  const { from, to } = heightsOf(context.boundsOf(body.shape), profiles);
  const depth = directionOf(feature) > 0 ? to - startOffset : startOffset - from;
  if (depth <= MIN_FEATURE_SIZE) {
    throw new FeatureError("To Object: the object lies behind the profile; flip the direction");
  }
  return { span: spanOfDepth(feature, depth + EXTENT_MARGIN), trim: { kind: "body", body } };
}

function extentToPlane(
  { boundsOf }: Services,
  feature: ExtrudeFeature,
  plane: { readonly point: Vec3; readonly normal: Vec3 },
  { normal, point, outline, faces }: ExtrudedProfiles,
): Extent {
  const direction = vecScale(normal, directionOf(feature));
  const slope = vecDot(direction, plane.normal);
  if (Math.abs(slope) < 1e-6) throw new FeatureError("To Object: the face is parallel to the extrude direction");
  const start = vecAdd(point, vecScale(normal, feature.startOffset ?? 0));
  /** From the start plane, wherever over or under it the point is. */
  const depthAt = (place: Vec3): number => {
    const foot = vecSub(place, vecScale(normal, vecDot(normal, vecSub(place, start))));
    return vecDot(vecSub(plane.point, foot), plane.normal) / slope;
  };
  const { from: least, to: depth } = rangeOf(outline.map(depthAt));
  if (least <= -1e-6 || depth <= MIN_FEATURE_SIZE) {
    throw new FeatureError("To Object: the face lies behind the profile; flip the direction");
  }
  if (1 - Math.abs(slope) < 1e-9) return { span: spanOfDepth(feature, depth) };
  // Curves bulge beyond the points of the outline, so the profiles' boxes tell how far the extrusion has to reach.
  const { to: reach } = rangeOf(faces.flatMap((face) => cornersOf(boundsOf(face)).map(depthAt)));
  const trim = { kind: "plane", point: plane.point, normal: vecScale(plane.normal, Math.sign(slope)) } as const;
  return { span: spanOfDepth(feature, reach + EXTENT_MARGIN), trim };
}
