import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { THREAD_FITS } from "#foundation/model/maker/print-fits.ts";
import {
  THREAD_FAMILIES,
  THREAD_SIZES,
  threadLabel,
  type ThreadDesignation,
  type ThreadFamily,
  type ThreadSize,
} from "#foundation/model/maker/thread-sizes.ts";

import type { ThreadCylinder } from "./thread-cylinder.ts";

/** What a custom thread and a custom fit begin with. */
export const CUSTOM_THREAD = { diameter: 8, pitch: 1.25, allowance: 0.15 } as const;

/** A custom thread is chosen among the metric ones. */
export const threadSizesOfFamily = (family: ThreadFamily): readonly ThreadSize[] =>
  THREAD_SIZES.filter((row) => row.family === (family === "custom" ? "metric" : family));

/** A hole may be drilled for tapping or drawn at the nominal size. */
export function nearestThreadSize(family: ThreadFamily, diameter: number, internal: boolean): ThreadSize | undefined {
  const distance = ({ d, D1 }: ThreadSize) =>
    Math.min(Math.abs(d - diameter), internal ? Math.abs(D1 - diameter) : Infinity);
  return threadSizesOfFamily(family)
    .filter(({ fine }) => !fine)
    .reduce<ThreadSize | undefined>(
      (best, row) => (!best || distance(row) < distance(best) - 1e-9 ? row : best),
      undefined,
    );
}

/** Half the widest step between two metric sizes: what exceeds the nearest by more is wider than them all. */
const MAX_EXCESS = 1.5;
/** The standard has it for every wide thread, and the wall of a jar bears it. */
const WIDE_PITCH = 2;

/** A cylinder that is too wide for the metric sizes keeps its diameter: turned down to the widest, a jar would be gone. */
export function suitingThread(
  family: ThreadFamily,
  { radius, internal }: Pick<ThreadCylinder, "radius" | "internal">,
): ThreadDesignation | undefined {
  const diameter = round3(2 * radius);
  const nearest = nearestThreadSize(family, diameter, internal);
  if (nearest?.family !== "metric" || diameter <= nearest.d + MAX_EXCESS)
    return nearest && { family, size: nearest.size };
  return { family: "custom", size: `${diameter}x${WIDE_PITCH}`, diameter, pitch: WIDE_PITCH };
}

export const twoDecimals = (value: number): string => String(roundTo(value, 2));

export const threadSizeOptions = (family: ThreadFamily) =>
  threadSizesOfFamily(family).map((row) => ({ value: row.size, label: threadLabel(row) }));

export const THREAD_FAMILY_LABELS: Readonly<Partial<Record<ThreadFamily, string>>> = Object.fromEntries(
  THREAD_FAMILIES.map(({ id, label }) => [id, label]),
);

export const THREAD_FIT_OPTIONS = THREAD_FITS.map(({ id, label, allowance }) => ({
  value: id,
  label: allowance === null ? label : `${label} (${twoDecimals(allowance)} mm)`,
}));
