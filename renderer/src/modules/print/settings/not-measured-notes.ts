/*
 * Builds the list of limits that a report leaves unmeasured for one process, as pairs of a limit's
 * name and a reason. Pin, hole and tolerance notes go out for each process, while bridge, powder
 * and resin notes depend on the process data. The order of the calls is the order of the list.
 */
import { toleranceText, type PrintProcess } from "./print-processes.ts";

export interface NotMeasuredNote {
  readonly limit: string;
  readonly reason: string;
}

/** What a clean report does not vouch for. */
export function notMeasuredNotes({ id, limits, powderBed, tolerance }: PrintProcess): readonly NotMeasuredNote[] {
  const notes: NotMeasuredNote[] = [];
  const note = (limit: string, reason: string): void => void notes.push({ limit, reason });
  note(
    "Min. feature",
    `Only cylindrical pins are measured (limit ${limits.minFeatureMm.value} mm); ribs, text and thin bosses are not.`,
  );
  // Null for SLS and MJF, which therefore get no bridge note. Metal PBF has 2 mm here and is also
  // a powder bed, so it gets both notes.
  if (limits.maxBridgeMm) {
    note(
      "Max. bridge",
      `Bridge spans (limit ${limits.maxBridgeMm.value} mm) are not measured; long horizontal ceilings show as overhangs.`,
    );
  }
  note("Min. hole", "Only round holes (cylindrical faces) are measured; slots and other openings are not.");
  if (powderBed) {
    note(
      "Trapped powder",
      "Closed cavities that trap loose powder (escape holes) are not checked; hollow parts need drain holes.",
    );
  }
  if (id === "sla") {
    note("Resin traps and suction cups", "Hollow parts need drain and vent holes; cupping is not checked.");
  }
  note(
    "Tolerance",
    `Fits are not judged against the process accuracy ${toleranceText(tolerance)}; use the clearance check for moving parts.`,
  );
  return notes;
}
