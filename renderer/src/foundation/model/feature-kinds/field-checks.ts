import { isBoolean, isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";
import { validateProvenance } from "../provenance/provenance.ts";

type Fields = Readonly<Record<string, unknown>>;

/** A test of a value wherever it stands, such as `validatePlaneRef`. */
type ValueCheck = (value: unknown, path: string, context: ValidationContext) => unknown;

/** Tests of single fields; each refuses the file at the path of the field. An absent field is undefined, never null. */
export class FieldChecks {
  readonly #record: Fields;
  readonly #path: string;
  readonly #context: ValidationContext;

  constructor(record: Fields, path: string, context: ValidationContext) {
    this.#record = record;
    this.#path = path;
    this.#context = context;
  }

  num(name: string): void {
    if (!isFiniteNumber(this.#record[name])) this.refuse(name, "expected a number");
  }

  optionalNum(name: string): void {
    if (this.has(name)) this.num(name);
  }

  optionalPositive(name: string): void {
    const value = this.#record[name];
    if (value !== undefined && !(isFiniteNumber(value) && value > 0)) this.refuse(name, "expected a number above 0");
  }

  optionalSize(name: string): void {
    const value = this.#record[name];
    if (value !== undefined && !(isFiniteNumber(value) && value >= 0)) this.refuse(name, "expected a number ≥ 0");
  }

  vec3(name: string): void {
    if (!isVec3(this.#record[name])) this.refuse(name, "expected a Vec3");
  }

  bool(name: string): void {
    if (!isBoolean(this.#record[name])) this.refuse(name, "expected a boolean");
  }

  optionalBool(name: string): void {
    if (this.has(name)) this.bool(name);
  }

  str(name: string): void {
    if (!isString(this.#record[name])) this.refuse(name, "expected a string");
  }

  optionalStr(name: string): void {
    if (this.has(name)) this.str(name);
  }

  strList(name: string): void {
    if (!isStringList(this.#record[name])) this.refuse(name, "expected an array of strings");
  }

  nonEmptyStrList(name: string, items = "strings"): void {
    const list = this.#record[name];
    if (!isStringList(list) || list.length === 0) this.refuse(name, `expected a non-empty array of ${items}`);
  }

  optionalNonEmptyStrList(name: string, items?: string): void {
    if (this.has(name)) this.nonEmptyStrList(name, items);
  }

  /** The value, to switch on. The message lists the values, unless the field has a wording of its own. */
  oneOf<const Value>(name: string, values: readonly Value[], message?: string): Value {
    const actual = this.#record[name];
    for (const value of values) if (value === actual) return value;
    return this.refuse(name, message ?? `expected ${values.map((value) => `"${String(value)}"`).join(", ")}`);
  }

  optionalOneOf(name: string, values: readonly unknown[], message?: string): void {
    if (this.has(name)) this.oneOf(name, values, message);
  }

  /** A flag that is either set or absent. */
  optionalTrue(name: string): void {
    if (this.has(name) && this.#record[name] !== true) this.refuse(name, "expected true");
  }

  /** The list for further checks; an absent one is empty. */
  optionalList(name: string): readonly unknown[] {
    const list = this.#record[name];
    if (list === undefined) return [];
    return Array.isArray(list) ? list : this.refuse(name, "expected an array");
  }

  face(name: string): void {
    this.value(name, this.#context.faceRef);
  }

  edge(name: string): void {
    this.value(name, this.#context.edgeRef);
  }

  faceList(name: string, allowEmpty = false): void {
    this.list(name, this.#context.faceRef, allowEmpty);
  }

  edgeList(name: string, allowEmpty = false): void {
    this.list(name, this.#context.edgeRef, allowEmpty);
  }

  value(name: string, check: ValueCheck): void {
    check(this.#record[name], `${this.#path}.${name}`, this.#context);
  }

  optionalValue(name: string, check: ValueCheck): void {
    if (this.has(name)) this.value(name, check);
  }

  list(name: string, checkItem: ValueCheck, allowEmpty = false): void {
    const list = this.#record[name];
    if (!Array.isArray(list) || (list.length === 0 && !allowEmpty)) {
      this.refuse(name, allowEmpty ? "expected an array" : "expected a non-empty array");
    }
    for (const [index, item] of list.entries()) checkItem(item, `${this.#path}.${name}[${index}]`, this.#context);
  }

  /** The tests of the fields inside this one. */
  object(name: string): FieldChecks {
    return objectChecks(this.#record[name], `${this.#path}.${name}`, this.#context);
  }

  /** For a rule that only this field has. */
  that(name: string, holds: (value: unknown) => boolean, message: string): void {
    if (!holds(this.#record[name])) this.refuse(name, message);
  }

  /** The hole or post that holds what the step moves. */
  optionalPartHold(name: string): void {
    if (!this.has(name)) return;
    const hold = this.object(name);
    hold.face("face");
    hold.vec3("at");
    hold.num("area");
    hold.vec3("along");
    if (hold.has("floor")) {
      const floor = hold.object("floor");
      floor.face("face");
      floor.num("height");
    }
    if (hold.has("onBody")) hold.vec3("onBody");
    hold.optionalBool("isLeft");
  }

  has(name: string): boolean {
    return this.#record[name] !== undefined;
  }

  refuse(name: string, message: string): never {
    return this.#context.fail(`${this.#path}.${name}`, message);
  }
}

/** For a value that has yet to prove to be a record. */
export const objectChecks = (value: unknown, path: string, context: ValidationContext): FieldChecks =>
  isRecord(value) ? new FieldChecks(value, path, context) : context.fail(path, "expected an object");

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
