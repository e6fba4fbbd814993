import { expect } from "vitest";

export interface Comparison {
  readonly what: string;
  /** Milliseconds, as is the reference, which is measured in the same run. */
  readonly ours: number;
  readonly reference: number;
  readonly referenceIs: string;
  /** The highest ratio of ours to the reference that passes. */
  readonly limit: number;
  /** Milliseconds on an idle machine. Only printed: times change with the machine's load, ratios hardly. */
  readonly aim?: number;
}

const timeText = (ms: number): string => `${ms < 100 ? ms.toPrecision(3) : Math.round(ms)} ms`;

/** Prints a benchmark's line, and fails it when its ratio is above the limit. */
export function report({ what, ours, reference, referenceIs, limit, aim }: Comparison): void {
  const ratio = ours / reference;
  const aimText = aim === undefined ? "" : ` (aim ${aim} ms)`;
  console.log(
    `${what}: ${timeText(ours)}${aimText} | ${referenceIs}: ${timeText(reference)} | ratio ${ratio.toPrecision(3)}, limit ${limit}`,
  );
  expect.soft(ratio, what).toBeLessThanOrEqual(limit);
}
