/** A value in a record of a STEP file. "$" is null, "*" stays a text. */
export type StepParameter =
  | number
  | string
  | null
  | StepReference
  | { readonly enum: string }
  | { readonly type: string; readonly args: StepParameters }
  | StepParameters;

export type StepParameters = readonly StepParameter[];

interface StepReference {
  /** The number of another record. */
  readonly ref: number;
}

/** One numbered record; some are of several types at once, each with its own parameters. */
export interface StepRecord {
  readonly id: number;
  /** Its place among all records of the file, from 1. */
  readonly index: number;
  readonly parts: ReadonlyMap<string, StepParameters>;
}

const isList = (value: StepParameter | undefined): value is StepParameters => Array.isArray(value);

const isReference = (value: StepParameter | undefined): value is StepReference =>
  typeof value === "object" && value !== null && "ref" in value;

export const refOf = (value: StepParameter | undefined): number | undefined =>
  isReference(value) ? value.ref : undefined;

/** The references that stand directly in a list. */
export const refsOf = (value: StepParameter | undefined): readonly number[] =>
  isList(value) ? value.filter(isReference).map(({ ref }) => ref) : [];

/** All that the record refers to, itself or in a list. */
export const allRefsOf = ({ parts }: StepRecord): readonly number[] =>
  [...parts.values()].flatMap((values) => values.flatMap((value) => refOf(value) ?? refsOf(value)));

export const textOf = (value: StepParameter | undefined): string =>
  typeof value === "string" && value !== "*" ? value : "";

/** Also a number that has its type around it. */
export function numberOf(value: StepParameter | undefined): number | undefined {
  if (typeof value === "object" && value !== null && "args" in value) return numberOf(value.args[0]);
  return typeof value === "number" ? value : undefined;
}

export const isTrue = (value: StepParameter | undefined): boolean =>
  typeof value === "object" && value !== null && "enum" in value && value.enum === "T";

export type ReadValues = (id: number | undefined, types: readonly string[]) => StepParameters | undefined;

/** Answers the parameters of a record as the first of the types that it is; none where it is no such record. */
export const valuesIn =
  (records: ReadonlyMap<number, StepRecord>): ReadValues =>
  (id, types) => {
    const parts = id === undefined ? undefined : records.get(id)?.parts;
    return types.map((type) => parts?.get(type)).find((values) => values !== undefined);
  };

interface TypedRecord extends StepRecord {
  readonly values: StepParameters;
}

/** The records that are of one of the types, with their parameters as the first of the types that each of them is. */
export function* recordsOfType(records: Iterable<StepRecord>, types: readonly string[]): Generator<TypedRecord, void> {
  for (const record of records) {
    const type = types.find((name) => record.parts.has(name));
    const values = type === undefined ? undefined : record.parts.get(type);
    if (values) yield { ...record, values };
  }
}
