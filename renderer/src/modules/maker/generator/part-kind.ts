import type { Vec3 } from "#foundation/basics/math/vec3.ts";

/** The fields of a placed part beside its place and its operation. */
export type PartParams = Readonly<Record<string, unknown>>;

/** The number under a key of the part's fields; 0 where there is none. */
export type NumberOf = (key: string) => number;

export type Options = readonly { readonly value: string; readonly label: string }[];

/** A value in the view. Places are in the part's own frame. */
export interface PartHandle {
  readonly key: string;
  readonly label: string;
  readonly prefix: string;
  readonly at: Vec3;
  readonly min: number;
  readonly max?: number;
  readonly isCount?: boolean;
  /** Makes it an arrow along this axis of the frame. */
  readonly along?: "u" | "v" | "n";
  /** Sizes without a value in the view that would refuse this one if they stayed. */
  readonly brings?: (typed: number) => PartParams;
}

/** An option of the tool card or of the History card. */
export interface PartChoice {
  readonly key: string;
  readonly label: string;
  readonly options: Options;
  /** What is shown while the field is absent. */
  readonly usual?: string;
  /** The fields that a choice changes, where that is not just its text under the key. */
  readonly choose?: (value: string) => PartParams;
}

/** A number of the History card. */
export interface PartNumber {
  readonly key: string;
  readonly label: string;
  readonly unit: string;
  /** 0 removes the field. */
  readonly isOptional?: boolean;
}

/** All that tells one kind of placed part from the others, for its tool and its card. */
export interface PartKind {
  readonly defaults: PartParams;
  readonly toolLabel: (params: PartParams) => string;
  readonly namePrefix: (params: PartParams) => string;
  /** What it does to the body that it is put on, until the user chooses; none for kinds without an operation. */
  readonly onFace?: "join" | "new";
  /** Goes through the plane that it stands on, as a screw does. */
  readonly reachesBelow?: (params: PartParams) => boolean;
  /** Across it. */
  readonly width?: (value: NumberOf, params: PartParams) => number;
  /** Of the widest post or screw that it goes over. */
  readonly bore?: (value: NumberOf, params: PartParams) => number;
  readonly choices?: (params: PartParams) => readonly PartChoice[];
  readonly handles?: (value: NumberOf, params: PartParams) => readonly PartHandle[];
  /** Of the arc that turns it. */
  readonly arcRadius?: (value: NumberOf, params: PartParams) => number;
  /** Without rotation and operation, which follow. */
  readonly fields: (params: PartParams) => readonly (PartChoice | PartNumber)[];
}

export const numberField = (key: string, label: string, unit = "mm"): PartNumber => ({ key, label, unit });

export const numbersOf =
  (params: PartParams): NumberOf =>
  (key) =>
    typeof params[key] === "number" ? params[key] : 0;

/** What the choice shows. */
export function chosenValue({ key, usual = "" }: PartChoice, params: PartParams): string {
  const value = params[key];
  return typeof value === "string" || typeof value === "number" || typeof value === "boolean" ? String(value) : usual;
}

export const chosenFields = ({ key, choose }: PartChoice, value: string): PartParams =>
  choose?.(value) ?? { [key]: value };
