/*
 * Writes what the section handles give into the document store, as a new offset or as a turned
 * plane with a label. Section and bounds are read from one state, so that they fit each other.
 */
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { sectionOffsetRange, tiltedSectionPlane, type Section } from "#foundation/viewing/section/section-plane.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { shownBounds } from "#store/document/shown-bounds.ts";
import { viewedSection } from "#store/document/view-state.ts";

import { roundFreeLength } from "./round-to-step.ts";

function currentSection(state: DocumentState): { readonly section: Section; readonly bounds: Bounds | null } {
  return { section: viewedSection(state.viewState), bounds: shownBounds(state) };
}

/** Keeps the plane where it still meets the model. */
export function moveSection(offset: number, isFree: boolean): void {
  const state = documentStore.getState();
  const { section, bounds } = currentSection(state);
  const [min, max] = sectionOffsetRange(section, bounds);
  // Rounded before it is limited, so that rounding can't push the offset out of the range: with a
  // maximum of 105, a free 500 gives 105.
  state.setSectionOffset(Math.min(max, Math.max(min, isFree ? roundFreeLength(offset) : offset)));
}

const TURNED = " (turned)";

export function tiltSection(which: 0 | 1, degrees: number): void {
  const state = documentStore.getState();
  const { section, bounds } = currentSection(state);
  const name = section.plane?.label ?? `${section.axis} plane`;
  // Added only once, however often the plane is tilted: Rim becomes Rim (turned) and stays so.
  const label = name.endsWith(TURNED) ? name : `${name}${TURNED}`;
  state.setSectionPlane({ ...tiltedSectionPlane(section, bounds, which, degrees), label });
}
