/*
 * Follows each unit context to its units of plane angle and gathers their sizes in radians, each
 * different size once.
 */
import { numberOf, recordsOfType, refOf, refsOf, type StepRecord } from "../step-record.ts";

export const ANGLE_UNIT_TYPES = [
  "GLOBAL_UNIT_ASSIGNED_CONTEXT",
  "PLANE_ANGLE_UNIT",
  "PLANE_ANGLE_MEASURE_WITH_UNIT",
  "MEASURE_WITH_UNIT",
];

/** How many radians the file's unit of angles is; undefined when its parts differ in that. */
export function angleUnitOf(records: ReadonlyMap<number, StepRecord>): number | undefined {
  const units = new Set<number>();
  for (const { values } of recordsOfType(records.values(), ["GLOBAL_UNIT_ASSIGNED_CONTEXT"])) {
    for (const unit of refsOf(values[0]).flatMap((ref) => records.get(ref) ?? [])) {
      if (!unit.parts.has("PLANE_ANGLE_UNIT")) continue;
      // A unit without a conversion, such as the plain radian, finds no measure and counts as 1; a
      // degree leads to a measure of about 0.01745.
      const measure = records.get(refOf(unit.parts.get("CONVERSION_BASED_UNIT")?.[1]) ?? 0);
      const [size] = measure ? [...measure.parts.values()].flat() : [1];
      units.add(numberOf(size) ?? 1);
    }
  }
  // No unit at all also means radians.
  return units.size > 1 ? undefined : ([...units][0] ?? 1);
}
