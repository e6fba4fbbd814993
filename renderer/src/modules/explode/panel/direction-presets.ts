/*
 * Holds the directions on offer and turns any direction into text, using a preset's label where
 * one fits.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecDistance, vecNormalize } from "#foundation/basics/math/vec3.ts";
import type { ExplodeDirection } from "#foundation/model/explode/explode-view.ts";

interface DirectionPreset {
  readonly value: string;
  readonly label: string;
  readonly direction: ExplodeDirection;
}

/**
 * Apart from "auto", directions must have length 1, because the lookup normalizes what it is given
 * before it compares.
 */
export const EXPLODE_DIRECTION_PRESETS: readonly DirectionPreset[] = [
  { value: "auto", label: "Auto (axis of the part)", direction: "auto" },
  { value: "+Z", label: "Up (+Z)", direction: [0, 0, 1] },
  { value: "-Z", label: "Down (−Z)", direction: [0, 0, -1] },
  { value: "+X", label: "+X", direction: [1, 0, 0] },
  { value: "-X", label: "−X", direction: [-1, 0, 0] },
  { value: "+Y", label: "+Y", direction: [0, 1, 0] },
  { value: "-Y", label: "−Y", direction: [0, -1, 0] },
];

/** None for a direction of its own. */
export const directionPresetOf = (direction: ExplodeDirection): DirectionPreset | undefined =>
  EXPLODE_DIRECTION_PRESETS.find((preset) =>
    direction === "auto" || preset.direction === "auto"
      ? direction === preset.direction
      : vecDistance(vecNormalize(direction), preset.direction) < 1e-6,
  );

/**
 * [0, 0, 5] reads "Up (+Z)", since length does not matter. [1, 1, 0] fits no preset and is written
 * out as it was given, rounded to two decimals.
 */
export function directionText(direction: ExplodeDirection): string {
  if (direction === "auto") return "auto";
  return directionPresetOf(direction)?.label ?? `[${direction.map((part) => roundTo(part, 2)).join(", ")}]`;
}
