import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";

import type { BodyList } from "../../../document/body-list.ts";
import { copyBodyId, type FeatureRecord } from "../../../document/project-document.ts";
import type { CopySeats } from "../../../references/part-seat.ts";
import { objectChecks, type FieldChecks } from "../../field-checks.ts";

/** A step that makes a copy of each body in a list. */
export interface NumbersCopies {
  /**
   * The number in the name of each body's copy, by the body's id. Without it that is the body's place in the list; with
   * it the other copies keep their names when a pattern makes fewer bodies, and those that are gone get theirs back.
   */
  readonly copyNumbers?: Readonly<Record<string, number>>;
  /** Of the copies of library parts. */
  readonly copySeats?: CopySeats;
}

export const copyNumber = ({ copyNumbers }: NumbersCopies, bodyId: string, place: number): number =>
  copyNumbers ? (copyNumbers[bodyId] ?? nextNumber(copyNumbers) + place) : place;

const nextNumber = (numbers: Readonly<Record<string, number>>): number => Math.max(-1, ...Object.values(numbers)) + 1;

/** The step for another list of bodies, in which copies keep their numbers. */
export function withCopyNumbers(
  { copyNumbers, ...step }: FeatureRecord & NumbersCopies,
  before: readonly string[],
  after: readonly string[],
): FeatureRecord {
  const known = copyNumbers ?? Object.fromEntries(before.map((id, place) => [id, place]));
  const next = nextNumber(known);
  const added = after.filter((id) => known[id] === undefined);
  const numbers = { ...known, ...Object.fromEntries(added.map((id, index) => [id, next + index])) };
  return { ...step, ...(after.some((id, place) => numbers[id] !== place) && { copyNumbers: numbers }) };
}

type ListingStep = FeatureRecord & NumbersCopies & { readonly bodyIds: readonly string[] };

export const listOfBodies = (step: ListingStep, isCopying: boolean): BodyList => ({
  ids: step.bodyIds,
  withIds: (bodyIds) => ({ ...(isCopying ? withCopyNumbers(step, step.bodyIds, bodyIds) : step), bodyIds }),
  ...(isCopying && { copyIds: (bodyId, place) => [copyBodyId(step.id, copyNumber(step, bodyId, place))] }),
});

export const checkCopyNumbers = (check: FieldChecks, field = "copyNumbers"): void =>
  check.that(field, isNumberTable, "expected a number for each copy");

export const checkCopySeats = (check: FieldChecks): void =>
  check.optionalValue("copySeats", (seats, path, context) => {
    for (const [copyId, seat] of Object.entries(fieldsOf(seats))) {
      const fields = objectChecks(seat, `${path}.${copyId}`, context);
      for (const name of ["face", "former"]) if (fields.has(name)) fields.face(name);
      for (const name of ["from", "to", "center", "axis"]) fields.vec3(name);
      fields.optionalBool("isLeft");
      fields.optionalValue("original", (name, at) => {
        const names = objectChecks(name, at, context);
        names.str("bodyId");
        names.str("key");
      });
    }
  });

const isNumberTable = (value: unknown): boolean =>
  value === undefined || (isRecord(value) && Object.values(value).every(isFiniteNumber));
