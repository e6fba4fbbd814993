/*
 * Turns an untyped value, such as one read from a project file, into a complete environment.
 * Numbers are clamped to their limits, while choices and switches must match exactly or fall back
 * to the default.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isBoolean, isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { DEFAULT_ENVIRONMENT, ENVIRONMENT_PRESETS, type Environment } from "#view/scene/surroundings/environment.ts";

/**
 * normalizeEnvironment looks the ground up in this list, so one that is missing here would be read
 * as the default.
 */
export const GROUNDS: readonly Environment["ground"][] = ["off", "model", "xy"];

type Limits = readonly [min: number, max: number];

/** What the document and agents may ask for. */
export const ENVIRONMENT_LIMITS = {
  sunAzimuth: [-360, 360],
  sunHeight: [2, 90],
  intensity: [0.2, 2],
  fStop: [1, 32],
  maxBlur: [0.001, 0.05],
} as const satisfies Readonly<Record<string, Limits>>;

/**
 * Compares strictly and takes any value, so callers needn't check for a string first.
 */
export const isEnvironmentPreset = (id: unknown): boolean => ENVIRONMENT_PRESETS.some((preset) => preset.id === id);

/**
 * With the limits of sunHeight, 120 becomes 90 and 0 becomes 2, while the text "45" or NaN gives
 * the fallback.
 */
const within = (value: unknown, [min, max]: Limits, fallback: number): number =>
  isFiniteNumber(value) ? clamp(value, min, max) : fallback;

/** Takes each field as far as it goes, and the default where it's no such field at all. */
export function normalizeEnvironment(value: unknown): Environment {
  const given = fieldsOf(value);
  // A `dof` that is no record counts as empty, so its fields take their fallbacks one by one.
  const dof = isRecord(given.dof) ? given.dof : {};
  const fallback = DEFAULT_ENVIRONMENT;
  const { sunAzimuth, sunHeight, intensity, fStop, maxBlur } = ENVIRONMENT_LIMITS;
  // Every field is filled, so the result can replace a whole environment without leaving old
  // values behind. The focus point falls back to null and not to a default.
  return {
    preset: ENVIRONMENT_PRESETS.find(({ id }) => id === given.preset)?.id ?? fallback.preset,
    sunAzimuth: within(given.sunAzimuth, sunAzimuth, fallback.sunAzimuth),
    sunHeight: within(given.sunHeight, sunHeight, fallback.sunHeight),
    intensity: within(given.intensity, intensity, fallback.intensity),
    ground: GROUNDS.find((ground) => ground === given.ground) ?? fallback.ground,
    background: isBoolean(given.background) ? given.background : fallback.background,
    dof: {
      enabled: isBoolean(dof.enabled) ? dof.enabled : fallback.dof.enabled,
      focusPoint: isVec3(dof.focusPoint) ? dof.focusPoint : null,
      fStop: within(dof.fStop, fStop, fallback.dof.fStop),
      maxBlur: within(dof.maxBlur, maxBlur, fallback.dof.maxBlur),
    },
  };
}
