import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAdd, vecCross, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** How the camera looks at the model; Z is up. */
export interface CameraPose {
  /** What the camera looks at and turns about. */
  readonly target: Vec3;
  /** From the target to the eye; a parallel view shows as much as a 45° perspective from there. */
  readonly distance: number;
  /** Where the eye stands about Z, in radians from +X towards +Y. */
  readonly yaw: number;
  /** How high it stands above the XY plane, in radians. */
  readonly pitch: number;
  /** How far the picture is turned anticlockwise, in radians. */
  readonly roll?: number;
  /** From the bottom to the top of the view, in degrees: 45 when absent, and a parallel view at 0 or less. */
  readonly fov?: number;
}

export const MIN_CAMERA_DISTANCE = 1;
export const MAX_CAMERA_DISTANCE = 100_000;
/** How far orbiting tilts; only the top and bottom views look exactly along Z. */
export const MAX_PITCH = Math.PI / 2 - 1e-4;

export const DEFAULT_FOV_DEG = 45;
export const MIN_FOV_DEG = 10;
export const MAX_FOV_DEG = 90;

export const DEFAULT_CAMERA: CameraPose = {
  target: [0, 0, 0],
  distance: 300,
  yaw: -Math.PI / 4,
  pitch: Math.PI / 5,
};

export const fovDegrees = ({ fov = DEFAULT_FOV_DEG }: Pick<CameraPose, "fov">): number => fov;

export const isOrthographic = (pose: Pick<CameraPose, "fov">): boolean => fovDegrees(pose) <= 0;

/** The angle that frames the view: 45° for a parallel one too. */
export const fovRadians = (pose: Pick<CameraPose, "fov">): number =>
  toRadians(isOrthographic(pose) ? DEFAULT_FOV_DEG : fovDegrees(pose));

/** The unit vector from the target towards the eye. */
export const viewDirection = ({ yaw, pitch }: CameraPose): Vec3 => [
  Math.cos(pitch) * Math.cos(yaw),
  Math.cos(pitch) * Math.sin(yaw),
  Math.sin(pitch),
];

export const cameraEye = (pose: CameraPose): Vec3 => vecAdd(pose.target, vecScale(viewDirection(pose), pose.distance));

/** How much further away the eye of a parallel view counts as standing, so that all lines of sight are nearly parallel. */
const PARALLEL_EYE_FACTOR = 1000;

/** Where light and lines that face the camera take the eye to be. */
export const shadingEyePoint = (pose: CameraPose): Vec3 =>
  isOrthographic(pose) ? cameraEye({ ...pose, distance: PARALLEL_EYE_FACTOR * pose.distance }) : cameraEye(pose);

/** Unit vectors of the picture: to its right, to its top, and towards the eye. */
export interface CameraBasis {
  readonly right: Vec3;
  readonly up: Vec3;
  readonly back: Vec3;
}

export function cameraBasis(pose: CameraPose): CameraBasis {
  const { yaw, pitch, roll = 0 } = pose;
  const back = viewDirection(pose);
  const up: Vec3 = [-Math.sin(pitch) * Math.cos(yaw), -Math.sin(pitch) * Math.sin(yaw), Math.cos(pitch)];
  const right = vecNormalize(vecCross(up, back));
  if (roll === 0) return { right, up, back };
  const [cos, sin] = [Math.cos(roll), Math.sin(roll)];
  return {
    right: vecSub(vecScale(right, cos), vecScale(up, sin)),
    up: vecAdd(vecScale(up, cos), vecScale(right, sin)),
    back,
  };
}
