import { toRadians, toDegrees } from "#foundation/basics/math/angles.ts";

import { DEFAULT_FOV_DEG, fovRadians, isOrthographic } from "./camera-pose.ts";

/** In the order in which people choose from them. */
export const PROJECTION_MODES = [
  { id: "orthographic", label: "Orthographic", hint: "Parallel view everywhere" },
  {
    id: "adaptive",
    label: "Adaptive",
    hint: "Perspective while orbiting, parallel in sketches and standard views",
  },
  { id: "perspective", label: "Perspective", hint: "Field of view from Settings" },
] as const;
export type ProjectionMode = (typeof PROJECTION_MODES)[number]["id"];

interface ViewSituation {
  /** A sketch is being drawn on its plane. */
  readonly sketching: boolean;
  readonly standardView: boolean;
}

/** The field of view that the user's settings ask for now, in degrees; 0 is a parallel view. */
export function effectiveFov(mode: ProjectionMode, fov: number, { sketching, standardView }: ViewSituation): number {
  if (mode === "adaptive") return sketching || standardView ? 0 : fov;
  return mode === "perspective" ? fov : 0;
}

/** The narrowest angle on the way to a parallel view. */
export const MIN_TRANSITION_FOV_DEG = 2;
export const FOV_ANIMATION_MS = 220;

/** Half the height of the view at a distance of 1; none in a parallel view. */
export const tanHalfFov = (fov = DEFAULT_FOV_DEG): number =>
  isOrthographic({ fov }) ? 0 : Math.tan(fovRadians({ fov }) / 2);

export const fovFromTanHalf = (tangent: number): number =>
  toDegrees(2 * Math.atan(Math.max(Math.tan(toRadians(MIN_TRANSITION_FOV_DEG) / 2), tangent)));

export interface FovTransition {
  readonly fromFov: number;
  readonly toFov: number;
  readonly start: number;
  readonly duration: number;
}

/** Where the transition stands; times are in milliseconds. */
export function fovTransition(
  { fromFov, toFov, start, duration }: FovTransition,
  now: number,
): { readonly fov: number; readonly done: boolean } {
  const progress = duration <= 0 ? 1 : Math.max(0, (now - start) / duration);
  if (progress >= 1) return { fov: toFov, done: true };
  const eased = 1 - (1 - progress) ** 3;
  const [from, to] = [tanHalfFov(fromFov), tanHalfFov(toFov)];
  return { fov: fovFromTanHalf(from + (to - from) * eased), done: false };
}
