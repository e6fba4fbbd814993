import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { PickTest } from "./pick-tests.ts";

/** One kind of reference that a command collects before it starts. */
export interface PickStep {
  readonly role: string;
  /** Also the refusal of what the step can't use at all. */
  readonly prompt: string;
  readonly min: number;
  /** Infinity for as many as the user likes. */
  readonly max: number;
  readonly accept: PickTest;
  /** What is kept for a click; null when it can't serve this step. */
  readonly normalize?: (pick: SelectionItem) => SelectionItem | null;
  /** Single curves of a sketch can be clicked. */
  readonly sketchCurves?: true;
}

export interface PickPlan {
  readonly label: string;
  readonly shortcut?: string;
  readonly steps: readonly PickStep[];
  /** A selected sketch without a closed profile isn't taken over when picking begins. */
  readonly needsProfile?: true;
  /** The command asks for a size next, so that a number that is typed starts it. */
  readonly asksForSize?: true;
  /** The steps whose picks the Swap button exchanges. */
  readonly swap?: readonly [number, number];
}
