import { isBoolean, isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";
import { validateProvenance } from "../provenance/provenance.ts";

type Fields = Readonly<Record<string, unknown>>;

/** Tests of single fields; each refuses the file at the path of the field. An absent field is undefined, never null. */
export class FieldChecks {
  private readonly record: Fields;
  private readonly path: string;
  private readonly context: ValidationContext;

  constructor(record: Fields, path: string, context: ValidationContext) {
    this.record = record;
    this.path = path;
    this.context = context;
  }

  num(name: string): void {
    if (!isFiniteNumber(this.record[name])) this.refuse(name, "expected a number");
  }

  optionalNum(name: string): void {
    if (this.has(name)) this.num(name);
  }

  bool(name: string): void {
    if (!isBoolean(this.record[name])) this.refuse(name, "expected a boolean");
  }

  optionalBool(name: string): void {
    if (this.has(name)) this.bool(name);
  }

  str(name: string): void {
    if (!isString(this.record[name])) this.refuse(name, "expected a string");
  }

  optionalStr(name: string): void {
    if (this.has(name)) this.str(name);
  }

  /** The message lists the values, unless the field has a wording of its own. */
  oneOf(name: string, values: readonly unknown[], message?: string): void {
    if (!values.includes(this.record[name])) {
      this.refuse(name, message ?? `expected ${values.map((value) => `"${String(value)}"`).join(", ")}`);
    }
  }

  optionalOneOf(name: string, values: readonly unknown[], message?: string): void {
    if (this.has(name)) this.oneOf(name, values, message);
  }

  /** A flag that is either set or absent. */
  optionalTrue(name: string): void {
    if (this.has(name) && this.record[name] !== true) this.refuse(name, "expected true");
  }

  /** The list for further checks; an absent one is empty. */
  optionalList(name: string): readonly unknown[] {
    const list = this.record[name];
    if (list === undefined) return [];
    return Array.isArray(list) ? list : this.refuse(name, "expected an array");
  }

  faceList(name: string, allowEmpty = false): void {
    const faces = this.record[name];
    if (!Array.isArray(faces) || (faces.length === 0 && !allowEmpty)) {
      this.refuse(name, allowEmpty ? "expected an array" : "expected a non-empty array");
    }
    for (const [index, face] of faces.entries()) this.context.faceRef(face, `${this.path}.${name}[${index}]`);
  }

  private has(name: string): boolean {
    return this.record[name] !== undefined;
  }

  private refuse(name: string, message: string): never {
    return this.context.fail(`${this.path}.${name}`, message);
  }
}

export const fieldChecks = (record: Fields, path: string, context: ValidationContext): FieldChecks =>
  new FieldChecks(record, path, context);

/** For every kind that brings geometry in from outside. */
export function validateStepProvenance({ provenance }: Fields, path: string, context: ValidationContext): void {
  if (provenance === undefined) return;
  const problem = validateProvenance(provenance);
  if (problem !== undefined) context.fail(`${path}.provenance`, problem);
}

export const isStringList = (value: unknown): value is readonly string[] =>
  Array.isArray(value) && value.every(isString);
