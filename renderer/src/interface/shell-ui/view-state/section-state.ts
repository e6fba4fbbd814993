/*
 * Translates the cut of a model between the flat section fields of the view state and the nested
 * object that saved views keep. sectionOf and withSection go either way between the two, while
 * parseSectionState rebuilds the object from a value of unknown shape and rejects it as a whole
 * when a required part is wrong.
 */
import { isBoolean, isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { WorldAxis } from "#foundation/model/references/axis-refs.ts";
import { readSectionPlane, type SectionPlane } from "#foundation/viewing/section/section-plane.ts";
import type { ViewState } from "#store/document/view-state.ts";

/** How the model is cut open, as saved views keep it. */
export interface SectionState {
  readonly enabled: boolean;
  readonly axis: WorldAxis;
  /** In millimetres along the axis. */
  readonly offset: number;
  readonly flipped: boolean;
  readonly plane: Pick<SectionPlane, "normal" | "origin" | "label"> | null;
  /** Only the cut is shown. */
  readonly sectionOnly: boolean;
}

export function sectionOf(view: ViewState): SectionState {
  const { sectionPlane: plane } = view;
  return {
    enabled: view.sectionEnabled,
    axis: view.sectionAxis,
    offset: view.sectionOffset,
    flipped: view.sectionFlipped,
    plane: plane && { normal: plane.normal, origin: plane.origin, label: plane.label },
    sectionOnly: view.sectionOnly,
  };
}

/**
 * Leaves the other fields of the view alone. A section with enabled false and sectionOnly true
 * gives sectionOnly false, as without a cut there is nothing to show alone.
 */
export const withSection = (view: ViewState, section: SectionState): ViewState => ({
  ...view,
  sectionEnabled: section.enabled,
  sectionAxis: section.axis,
  sectionOffset: section.offset,
  sectionFlipped: section.flipped,
  sectionPlane: section.plane,
  sectionOnly: section.enabled && section.sectionOnly,
});

/** Null for what is no section. */
export function parseSectionState(value: unknown): SectionState | null {
  if (!isRecord(value)) return null;
  const { enabled, axis, offset, flipped, sectionOnly } = value;
  // An absent plane counts as null, which is valid; undefined means a plane that can't be read and
  // fails the section.
  const plane = parsePlane(value.plane ?? null);
  if (!isBoolean(enabled) || !isBoolean(flipped) || !isFiniteNumber(offset) || plane === undefined) return null;
  if (axis !== "X" && axis !== "Y" && axis !== "Z") return null;
  // Anything but true, also an absent value, reads as false here instead of failing the section.
  return { enabled, axis, offset, flipped, plane, sectionOnly: sectionOnly === true };
}

function parsePlane(value: unknown): SectionState["plane"] | undefined {
  if (value === null) return null;
  const isLabelled = isRecord(value) && isString(value.label);
  return isLabelled ? (readSectionPlane(value) ?? undefined) : undefined;
}
