import { isBoolean, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

/** A stored check of the document; its kind need not be one that this program knows. */
export interface CheckRecord {
  readonly id: string;
  readonly kind: string;
  readonly name?: string;
  readonly params: Readonly<Record<string, unknown>>;
  /** Absent means enabled. */
  readonly enabled?: boolean;
}

/** A project with more could not be opened again, nor one with a longer name. */
export const MAX_CHECKS = 500;
const MAX_NAME_LENGTH = 200;

interface CheckRecordProblem {
  /** Below the record, such as ".id"; empty for the record itself. */
  readonly path: string;
  readonly message: string;
}

/** Why a stored value is no check; null when it is one. */
export function checkRecordProblem(value: unknown): CheckRecordProblem | null {
  if (!isRecord(value)) return { path: "", message: "expected an object" };
  const { id, kind, name, params, enabled } = value;
  if (!isString(id) || !/^[A-Za-z0-9_-]{1,64}$/.test(id)) {
    return { path: ".id", message: 'expected an id of letters, digits, "-" or "_"' };
  }
  if (!isString(kind) || !/^[A-Za-z][A-Za-z0-9.]{0,63}$/.test(kind)) {
    return { path: ".kind", message: "expected a check kind name" };
  }
  if (name !== undefined && !(isString(name) && name.length <= MAX_NAME_LENGTH)) {
    return { path: ".name", message: `expected a string of at most ${MAX_NAME_LENGTH} characters` };
  }
  if (!isRecord(params)) return { path: ".params", message: "expected an object" };
  if (enabled !== undefined && !isBoolean(enabled)) return { path: ".enabled", message: "expected a boolean" };
  return null;
}

export const isCheckRecord = (value: unknown): value is CheckRecord => checkRecordProblem(value) === null;

/** The record as documents keep it. */
export function normalizeCheckRecord({ id, kind, name = "", params, enabled }: CheckRecord): CheckRecord {
  const label = name.trim();
  return { id, kind, ...(label !== "" && { name: label }), params, ...(enabled === false && { enabled }) };
}
