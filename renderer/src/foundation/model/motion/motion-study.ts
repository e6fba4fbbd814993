import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
export const EASE_KINDS = ["linear", "easeIn", "easeOut", "easeInOut", "step"] as const;
export type EaseKind = (typeof EASE_KINDS)[number];

export interface MotionKey {
  /** Seconds. */
  readonly t: number;
  readonly value: number;
  /** From this key to the next. */
  readonly ease?: EaseKind;
}

export interface KeyTrack {
  readonly dof: string;
  /** At least one; their times never decrease. */
  readonly keys: readonly MotionKey[];
}

export interface FormulaTrack {
  readonly dof: string;
  /** Of `t` and the document's parameters. */
  readonly expr: string;
}

export type MotionTrack = KeyTrack | FormulaTrack;

/** Drives degrees of freedom over time. It changes no body. */
export interface MotionStudy {
  readonly id: string;
  readonly name: string;
  /** Seconds. */
  readonly duration: number;
  readonly loop?: boolean;
  /** At most one for each degree of freedom. */
  readonly tracks: readonly MotionTrack[];
}

export const MOTION_LIMITS = { studies: 200, tracks: 500, keys: 10_000, formulaLength: 2000 } as const;

/** By id, or else by name. */
export const findMotionStudy = (studies: readonly MotionStudy[], ref: string): MotionStudy | undefined =>
  byIdOrName(studies, ref);

export const missingStudyText = (studies: readonly MotionStudy[], ref: string): string =>
  `No motion study "${ref}"${studies.length > 0 ? ` (studies: ${studies.map(({ id }) => id).join(", ")})` : ""}`;

/** Each once, ascending. */
export const motionKeyTimes = ({ tracks }: MotionStudy): readonly number[] =>
  [...new Set(tracks.flatMap((track) => ("keys" in track ? track.keys.map(({ t }) => t) : [])))].toSorted(
    (a, b) => a - b,
  );
