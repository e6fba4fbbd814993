import { ORIGIN_POINT_ID, type SketchEntityKind } from "./sketch.ts";

/** The ids met so far in a sketch of unchecked records, with the kind of their entity; other records have none. */
export type KnownIds = Map<unknown, SketchEntityKind | undefined>;

type IdTest = (id: unknown, known: KnownIds) => boolean;

export const isEntityId: IdTest = (id, known) => known.get(id) !== undefined;
export const isEntityOrOriginId: IdTest = (id, known) => id === ORIGIN_POINT_ID || isEntityId(id, known);
export const isPointId: IdTest = (id, known) => known.get(id) === "point";
export const isLineId: IdTest = (id, known) => known.get(id) === "line";
export const isCurveId: IdTest = (id, known) => isEntityId(id, known) && !isPointId(id, known);

/** Whether the value is a list, possibly empty, whose every entry passes. */
export function isIdList(value: unknown, test: IdTest, known: KnownIds): value is readonly string[] {
  if (!Array.isArray(value)) return false;
  for (const id of value) if (!test(id, known)) return false;
  return true;
}
