/*
 * Turns the plane and outline parameters of relief methods into frames and loops of points. An
 * outline is either given directly as polygons or taken from a closed region of a sketch, read
 * from the features and the current evaluation. Callers that edit an existing relief first call
 * `resolveOutline` and then `outlineInReliefPlane`, which refuses a sketch on another plane and
 * converts its points to the relief's coordinates.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  vecAcross,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { regionPolygon } from "#foundation/model/profiles/loop-polygon.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import {
  planeCoordinates,
  planePoint,
  principalPlaneFrame,
  type PlaneFrame,
  type PrincipalPlane,
} from "#foundation/model/references/plane-frame.ts";
import { planeFrameOf } from "#foundation/model/references/resolve-plane.ts";
import { isSeenMirrored } from "#foundation/model/references/viewing-side.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { sketchAsShown } from "#foundation/sketch-solver/sketch-as-shown.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";

import type { Loops } from "../relief.ts";

export type PlaneParam = PrincipalPlane | { readonly origin: Vec3; readonly normal: Vec3; readonly u: Vec3 };
export type OutlineParam = { readonly polygons: Loops } | { readonly featureId: string; readonly region?: string };

/**
 * A missing `frame` is what tells `outlineInReliefPlane` that no conversion is needed.
 */
interface ResolvedOutline {
  readonly polygons: Loops;
  /** That of the sketch; polygons that were given as such lie in the relief's plane already. */
  readonly frame?: PlaneFrame;
  /** The sketch is on the back, left or bottom of a body. */
  readonly isSeenMirrored?: boolean;
}

function unit(vector: Vec3): Vec3 {
  const length = vecLength(vector);
  // Dividing by a length of zero or nearly zero would give NaN or huge components, which would
  // spread through the whole frame.
  if (length <= 1e-12) throw new ApiError("invalidParams", "plane: zero-length vector");
  return vecScale(vector, 1 / length);
}

/**
 * The normal is normalised before the offset is applied, so the offset is a true distance: origin
 * [0, 0, 0], normal [0, 0, 2] and offset 3 give the origin [0, 0, 3], not [0, 0, 6].
 */
export function reliefPlaneFrame(plane: PlaneParam, offset: number): PlaneFrame {
  if (typeof plane === "string") return principalPlaneFrame(plane, offset);
  const normal = unit(plane.normal);
  // Normalised a second time because the result of `vecAcross` need not have length 1. The cross
  // product in the next line then completes a right-handed frame: normal z and u along x give v
  // along y.
  const u = unit(vecAcross(unit(plane.u), normal));
  return { origin: vecAdd(plane.origin, vecScale(normal, offset)), u, v: vecCross(normal, u), normal };
}

/**
 * Only the two readers are required, so a plain object with these functions will do, as in the
 * test.
 */
type Model = Pick<ApiHandlerContext, "readFeatures" | "readEvaluation">;

export async function resolveOutline(context: Model, outline: OutlineParam): Promise<ResolvedOutline> {
  // Given polygons return before the model is read, and they win if a feature id is present too.
  if ("polygons" in outline) return { polygons: outline.polygons };
  const { featureId: id, region: key } = outline;
  const sketch = context.readFeatures({}).find((feature) => feature.id === id);
  if (!sketch) throw new ApiError("notFound", `No step "${id}"`, { hint: "features.list returns the step ids." });
  if (!isSketchFeature(sketch)) throw new ApiError("invalidParams", `"${id}" is a ${sketch.kind} step, not a sketch`);
  const evaluation = await context.readEvaluation({});
  // Takes the sketch as the evaluation shows it, so that regions follow projected geometry whose
  // source has moved.
  const regions = sketchProfiles(sketchAsShown(sketch, evaluation));
  // Must come before the choice of a region, since `reduce` without a start value throws on an
  // empty array.
  if (regions.length === 0) {
    const hint = "Close the outline (sketches.list returns its curves).";
    throw new ApiError("invalidParams", `Sketch "${id}" has no closed region`, { hint });
  }
  // Without a key, the largest region by absolute area wins, as areas may be signed: of -50 and
  // 20, the one with -50 is chosen. On a tie the first one stays.
  const region =
    key === undefined
      ? regions.reduce((largest, other) => (Math.abs(other.area) > Math.abs(largest.area) ? other : largest))
      : regions.find((other) => other.key === key);
  // Reached only with a key that matches nothing, because the default choice always finds a region
  // in a non-empty list.
  if (!region) {
    const candidates = regions.map((other) => ({ key: other.key, area: other.area }));
    throw new ApiError("notFound", `Sketch "${id}" has no region "${key}"`, { details: { candidates } });
  }
  // A later step may have moved the whole sketch.
  const frame = findSketch(evaluation, id)?.frame ?? planeFrameOf(sketch.plane, evaluation);
  if (!frame) throw new ApiError("invalidParams", `The plane of sketch "${id}" cannot be resolved`);
  const { origin, u, v, normal } = frame;
  // The outer loop comes first and the holes follow it as further loops.
  return {
    polygons: [region.outer, ...region.holes].map(regionPolygon),
    frame: { origin, u, v, normal },
    isSeenMirrored: isSeenMirrored({ plane: sketch.plane, frame }),
  };
}

/**
 * Serves both as the tolerance between unit vectors and as the largest distance between the two
 * planes along the normal.
 */
const SAME = 1e-6;

/** The v axes may be opposed. */
const samePlaneFrame = (a: PlaneFrame, b: PlaneFrame): boolean =>
  vecDistance(a.normal, b.normal) < SAME &&
  vecDistance(a.u, b.u) < SAME &&
  Math.abs(vecDot(vecSub(b.origin, a.origin), a.normal)) < SAME;

/**
 * The origins may differ within the plane, and so may the direction of v; normals and u axes must
 * agree, and the planes must coincide.
 */
export function outlineInReliefPlane({ polygons, frame }: ResolvedOutline, reliefFrame: PlaneFrame): Loops {
  if (!frame) return polygons;
  if (!samePlaneFrame(frame, reliefFrame)) {
    throw new ApiError("invalidParams", "The sketch lies in another plane than the relief", {
      hint: "Sketch on the relief plane, or pass polygons in relief plane coordinates.",
    });
  }
  // Goes through space to absorb shifted origins and opposed v axes. With the relief at the origin
  // and the sketch at [10, 0, 0] with v reversed, the sketch point [2, 3] becomes [12, -3].
  const mapped = ([x, y]: Vec2): Vec2 => {
    const { u, v } = planeCoordinates(reliefFrame, planePoint(frame, x, y));
    return [u, v];
  };
  return polygons.map((loop) => loop.map(mapped));
}
