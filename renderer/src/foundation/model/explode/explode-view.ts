import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { ComponentRef } from "../assembly/part-ref.ts";

/** In the world, of any length; "auto" follows from the moved parts wherever they are. */
export type ExplodeDirection = "auto" | Vec3;

export interface ExplodeStep {
  readonly id: string;
  readonly name: string;
  /** At least one; they move together, with whatever they carry. */
  readonly components: readonly ComponentRef[];
  readonly direction: ExplodeDirection;
  /** Millimetres. */
  readonly distance: number;
  /** On the way; the angle in degrees. */
  readonly rotate?: { readonly axis: ExplodeDirection; readonly angle: number };
}

/** How an assembly comes apart, step by step. It changes no body. */
export interface ExplodeView {
  readonly id: string;
  readonly name: string;
  /** How far all parts spread before the first step, from 0 to 1. */
  readonly auto?: { readonly amount: number };
  readonly steps: readonly ExplodeStep[];
  /** False hides the lines along which the parts have moved. */
  readonly trails?: boolean;
}

export const EXPLODE_LIMITS = { views: 200, steps: 2000, components: 2000 } as const;

export const missingViewText = (views: readonly ExplodeView[], ref: string): string =>
  `No exploded view "${ref}"${views.length > 0 ? ` (views: ${views.map(({ id }) => id).join(", ")})` : ""}`;

/** A view plays one phase after the other: first the spread, if it has one, then its steps. */
export type ExplodePhase =
  | { readonly kind: "auto"; readonly amount: number }
  | { readonly kind: "step"; readonly index: number };

/** How many phases come before the first step. */
export const stepOffset = ({ auto }: Pick<ExplodeView, "auto">): 0 | 1 => ((auto?.amount ?? 0) > 0 ? 1 : 0);

export const phaseCount = (view: Pick<ExplodeView, "auto" | "steps">): number => stepOffset(view) + view.steps.length;

export const explodePhases = (view: Pick<ExplodeView, "auto" | "steps">): readonly ExplodePhase[] => [
  ...(view.auto && stepOffset(view) === 1 ? [{ kind: "auto", amount: view.auto.amount } as const] : []),
  ...view.steps.map((_, index) => ({ kind: "step", index }) as const),
];
