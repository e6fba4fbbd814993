import type { FieldChecks } from "./field-checks.ts";

export const BODY_OPERATIONS = ["new", "join", "cut", "intersect"] as const;
export type BodyOperation = (typeof BODY_OPERATIONS)[number];

export const OPERATION_LABELS: Readonly<Record<BodyOperation, string>> = {
  new: "New body",
  join: "Join",
  cut: "Cut",
  intersect: "Intersect",
};

/** What becomes of the solid that a step makes. */
export interface BodyOperationFields {
  readonly operation: BodyOperation;
  /** The body that a join, cut or intersect acts on; without it, the one that changed last. */
  readonly targetBodyId?: string;
  readonly resultBodyName?: string;
}

export function checkOperation(check: FieldChecks): void {
  check.oneOf("operation", BODY_OPERATIONS, 'expected "new", "join", "cut" or "intersect"');
}

export function checkOperationFields(check: FieldChecks): void {
  checkOperation(check);
  check.optionalStr("targetBodyId");
  check.optionalStr("resultBodyName");
}
