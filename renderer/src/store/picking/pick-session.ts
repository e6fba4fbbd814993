import type { SelectionItem } from "#foundation/selection/selection-item.ts";

/** A command collecting its references, step by step. */
export interface PickSession {
  readonly commandId: string;
  /** The number of steps once the last one is filled. */
  readonly step: number;
  /** One list for each step. */
  readonly picks: readonly (readonly SelectionItem[])[];
  /** Shown in the tool card. */
  readonly problem: string | null;
}
