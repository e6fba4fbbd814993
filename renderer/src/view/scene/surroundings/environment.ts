import { toRadians } from "#foundation/basics/math/angles.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FrameLighting, Rgb } from "#view/render/frame.ts";

export interface DepthOfField {
  readonly enabled: boolean;
  /** Null for what the camera looks at. */
  readonly focusPoint: Vec3 | null;
  /** A smaller one blurs more. */
  readonly fStop: number;
  /** The largest radius of the blur, as a fraction of the image's height. */
  readonly maxBlur: number;
}

/** The light that the "visualized" mode and captured images show the model in. */
export interface Environment {
  /** The id of an `EnvironmentPreset`. */
  readonly preset: string;
  /** In degrees about the vertical. */
  readonly sunAzimuth: number;
  /** In degrees above the horizon. */
  readonly sunHeight: number;
  readonly intensity: number;
  /** None, under the model's lowest point, or at z = 0. */
  readonly ground: "off" | "model" | "xy";
  /** Whether the preset's background takes the place of the theme's. */
  readonly background: boolean;
  readonly dof: DepthOfField;
}

export const DEFAULT_ENVIRONMENT: Environment = {
  preset: "studio",
  sunAzimuth: 135,
  sunHeight: 50,
  intensity: 1,
  ground: "model",
  background: false,
  dof: { enabled: false, focusPoint: null, fStop: 4, maxBlur: 0.012 },
};

export interface EnvironmentPreset {
  readonly id: string;
  readonly label: string;
  readonly sky: Rgb;
  readonly ground: Rgb;
  readonly background: Rgb;
  /** The strength of the main light. */
  readonly key: number;
  /** The lights move with the camera instead of standing where the sun does. */
  readonly cameraLight: boolean;
  /** Where choosing the preset puts the sun. */
  readonly sunAzimuth: number;
  readonly sunHeight: number;
}

const STUDIO: EnvironmentPreset = {
  id: "studio",
  label: "Studio",
  sky: [0.86, 0.88, 0.92],
  ground: [0.42, 0.4, 0.38],
  background: [0.2, 0.21, 0.23],
  key: 1,
  cameraLight: true,
  sunAzimuth: 135,
  sunHeight: 50,
};

export const ENVIRONMENT_PRESETS: readonly EnvironmentPreset[] = [
  STUDIO,
  {
    id: "daylight",
    label: "Daylight",
    sky: [0.62, 0.76, 0.98],
    ground: [0.52, 0.47, 0.4],
    background: [0.66, 0.79, 0.95],
    key: 1.25,
    cameraLight: false,
    sunAzimuth: 225,
    sunHeight: 55,
  },
  {
    id: "overcast",
    label: "Overcast",
    sky: [0.86, 0.88, 0.9],
    ground: [0.5, 0.5, 0.5],
    background: [0.78, 0.8, 0.82],
    key: 0.45,
    cameraLight: false,
    sunAzimuth: 200,
    sunHeight: 70,
  },
  {
    id: "sunset",
    label: "Sunset",
    sky: [0.98, 0.7, 0.5],
    ground: [0.42, 0.3, 0.24],
    background: [0.93, 0.62, 0.45],
    key: 1.1,
    cameraLight: false,
    sunAzimuth: 250,
    sunHeight: 12,
  },
  {
    id: "night",
    label: "Night",
    sky: [0.25, 0.3, 0.45],
    ground: [0.12, 0.12, 0.15],
    background: [0.05, 0.06, 0.1],
    key: 0.7,
    cameraLight: false,
    sunAzimuth: 300,
    sunHeight: 35,
  },
  {
    id: "white",
    label: "White product shot",
    sky: [1, 1, 1],
    ground: [0.78, 0.78, 0.78],
    background: [1, 1, 1],
    key: 0.9,
    cameraLight: true,
    sunAzimuth: 135,
    sunHeight: 50,
  },
];

export const environmentPreset = (id: string): EnvironmentPreset =>
  ENVIRONMENT_PRESETS.find((preset) => preset.id === id) ?? STUDIO;

/** The camera's own lighting, changed to what the environment says. */
export function environmentLighting(environment: Environment, cameraLighting: FrameLighting): FrameLighting {
  const { sunAzimuth, sunHeight, intensity } = environment;
  const preset = environmentPreset(environment.preset);
  const brightness = 0.6 + 0.4 * intensity;
  const lighting = {
    ...cameraLighting,
    sky: dimmed(preset.sky, brightness),
    ground: dimmed(preset.ground, brightness),
    keyStrength: preset.key * intensity,
  };
  if (preset.cameraLight) return lighting;
  return {
    ...lighting,
    keyDir: sunDirection(sunAzimuth, sunHeight),
    fillDir: sunDirection(sunAzimuth + 180, Math.max(10, 0.4 * sunHeight)),
  };
}

const dimmed = ([red, green, blue]: Rgb, factor: number): Rgb => [
  Math.min(1, red * factor),
  Math.min(1, green * factor),
  Math.min(1, blue * factor),
];

/** Towards a light; at 0° it stands in the direction of +X, and at 90° in that of +Y. */
function sunDirection(azimuth: number, height: number): Vec3 {
  const [turn, rise] = [toRadians(azimuth), toRadians(height)];
  return [Math.cos(rise) * Math.cos(turn), Math.cos(rise) * Math.sin(turn), Math.sin(rise)];
}
