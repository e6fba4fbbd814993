import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import {
  BODY_OPERATIONS,
  OPERATION_LABELS,
  type BodyOperation,
} from "#foundation/model/feature-kinds/body-operation.ts";
import { optionsOf } from "#interface/kit/choices/options-of.ts";
import type { FeaturePatch } from "#store/document/document-state.ts";

import type { ChoiceRow, NumberRow } from "./step-row.ts";

type NamedStep = Pick<FeatureRecord, "name">;

interface Choice<Value extends string> {
  readonly label: string;
  /** Follows the step's name in the spoken name. */
  readonly purpose: string;
  readonly value: NoInfer<Value>;
  /** By value, in their order. */
  readonly labels: Readonly<Record<Value, string>>;
  readonly choose: (value: NoInfer<Value>) => FeaturePatch;
}

export const stepChoice = <Value extends string>(
  { name }: NamedStep,
  { purpose, labels, ...row }: Choice<Value>,
): ChoiceRow => ({
  ...row,
  ariaLabel: `${name} ${purpose}`,
  options: optionsOf(labels),
});

/** Without a target yet, a step that stands on a body works on that one, not on whichever was changed last. */
export const operationRow = (
  { name, operation, targetBodyId }: NamedStep & { readonly operation: BodyOperation; readonly targetBodyId?: string },
  offered: readonly BodyOperation[] = BODY_OPERATIONS,
  standsOn?: () => string | undefined,
): ChoiceRow => ({
  label: "Operation",
  ariaLabel: `${name} operation`,
  value: operation,
  options: offered.map((value) => ({ value, label: OPERATION_LABELS[value] })),
  choose(value) {
    const found = value === "new" || targetBodyId !== undefined ? undefined : standsOn?.();
    return { operation: value, ...(found !== undefined && { targetBodyId: found }) };
  },
});

/** `verb` says what happens to the originals when they aren't copied. */
export const copyRow = (step: NamedStep & { readonly copy: boolean }, verb: string): ChoiceRow =>
  stepChoice(step, {
    label: "Result",
    purpose: "copy",
    value: step.copy ? "copy" : "move",
    labels: { move: verb, copy: "Copy" },
    choose: (result) => ({ copy: result === "copy" }),
  });

/** A row for each of X, Y and Z, whose letter follows the prefix. */
export const componentRows = (
  prefix: string,
  unit: string,
  [x, y, z]: Vec3,
  patch: (changed: Vec3) => FeaturePatch,
): readonly NumberRow[] => [
  { label: `${prefix}X`, unit, value: x, patch: (value) => patch([value, y, z]) },
  { label: `${prefix}Y`, unit, value: y, patch: (value) => patch([x, value, z]) },
  { label: `${prefix}Z`, unit, value: z, patch: (value) => patch([x, y, value]) },
];
