/*
 * Offers the commands of the section view, together with isolating bodies, in two lists that can
 * be placed apart in the command order. Apart from the switch itself, the cut at a face and
 * isolating, they share one check that refuses while the section is off. Simple settings go
 * straight to the document state; cutting at a face, the 2D section, turning on and looking at the
 * cut go through the section actions.
 */
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import type { Availability, Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ViewState } from "#store/document/view-state.ts";
import { selectedWholeBodyIds } from "#store/tools/selected-references.ts";

import { lookAtSection, showSectionOnly, turnSectionOn } from "../section/section-actions.ts";
import { sectionAtFace, selectedPlanarFace } from "../section/section-at-face.ts";

const view = (): ViewState => documentStore.getState().viewState;

const whileSectionIsOn = ({ viewState }: DocumentState): Availability =>
  availableIf(viewState.sectionEnabled, "Turn Section View on first.");

/** What is offered beside the display modes. */
export const SECTION_VIEW_COMMANDS: readonly Command[] = [
  {
    id: "modes.sectionAtFace",
    label: "Section at face",
    group: "modes",
    keywords: ["section", "clip", "cut", "plane", "face", "cross section"],
    // Doesn't ask for the section to be on: one selected planar face is enough, and it also raises
    // the command's priority.
    availability: (state) =>
      selectedPlanarFace(state)
        ? { enabled: true, priority: 4 }
        : { enabled: false, reason: "Select one planar face." },
    run(state) {
      // Looked up again because `availability` hands no face over; without a suitable one, nothing
      // happens.
      const face = selectedPlanarFace(state);
      if (face) sectionAtFace(state, face.bodyId, face.faceKey);
    },
  },
  {
    id: "modes.sectionOnly",
    // Names what a click will do, so it has to read the store each time it is asked for.
    get label() {
      return view().sectionOnly ? "Show bodies in section" : "Section only (2D)";
    },
    group: "modes",
    keywords: ["section", "2d", "cut only", "profile", "cross section"],
    adaptive: false,
    availability: whileSectionIsOn,
    run: (state) => showSectionOnly(state, !state.viewState.sectionOnly),
  },
  {
    id: "modes.sectionBackground",
    get label() {
      return view().sectionBackground ? "Hide background edges in 2D section" : "2D section with background edges";
    },
    group: "modes",
    keywords: ["section", "2d", "background", "edges", "hidden line", "drawing view"],
    adaptive: false,
    availability: whileSectionIsOn,
    run(state) {
      // Both values are those from before the switch, so `!sectionBackground` below means that it
      // is being turned on. From false and false, a run gives background edges and the 2D section;
      // the next run takes the edges away and leaves the 2D section on.
      const { sectionBackground, sectionOnly } = state.viewState;
      state.setViewToggle("sectionBackground", !sectionBackground);
      if (!sectionBackground && !sectionOnly) showSectionOnly(state, true);
    },
  },
  {
    id: "view.lookAtSection",
    label: "Look at section",
    group: "view",
    separatorBefore: true,
    keywords: ["normal to section", "section", "face on", "plane"],
    adaptive: false,
    availability: whileSectionIsOn,
    run: lookAtSection,
  },
];

/**
 * `as const` keeps the letters as the types "X", "Y" and "Z"; as a plain string, `axis` would lose
 * the narrow type that tells the axes apart.
 */
const AXIS_COMMANDS: readonly Command[] = (["X", "Y", "Z"] as const).map((axis) => ({
  id: `modes.sectionAxis${axis}`,
  label: `Section along ${axis}`,
  group: "modes",
  keywords: ["section", "clip", "axis", "plane", axis.toLowerCase()],
  availability: whileSectionIsOn,
  run: (state) => state.setSectionAxis(axis),
}));

export const SECTION_COMMANDS: readonly Command[] = [
  {
    id: "modes.section",
    label: "Section View",
    group: "modes",
    keywords: ["clip", "cutaway"],
    checked: ({ viewState }) => viewState.sectionEnabled,
    availability: ({ viewState }) => ({ enabled: true, recommended: viewState.sectionEnabled }),
    // Turning off only clears the flag, while turning on goes through `turnSectionOn`.
    run(state) {
      if (state.viewState.sectionEnabled) state.setSectionEnabled(false);
      else turnSectionOn(state);
    },
  },
  ...AXIS_COMMANDS,
  {
    id: "modes.sectionFlip",
    label: "Flip section",
    group: "modes",
    keywords: ["section", "clip", "reverse", "other side"],
    availability: whileSectionIsOn,
    run: (state) => state.setSectionFlipped(!state.viewState.sectionFlipped),
  },
  {
    id: "modes.isolate",
    label: "Isolate",
    group: "modes",
    keywords: ["focus", "hide others"],
    // Null means that nothing is isolated. An empty array is truthy and not null, so it would
    // count as isolating here and in the two methods below.
    checked: ({ isolatedBodyIds }) => isolatedBodyIds !== null,
    // While bodies are isolated the command needs no selection, so there is a way back even after
    // the selection has been cleared.
    availability(state) {
      if (state.isolatedBodyIds) return { enabled: true, recommended: true };
      return availableIf(selectedWholeBodyIds(state).length > 0, "Select a body to isolate.");
    },
    // Ends isolating whatever is selected: with a isolated and b selected, the first run gives
    // null and the second isolates b.
    run: (state) => state.setIsolatedBodyIds(state.isolatedBodyIds ? null : selectedWholeBodyIds(state)),
  },
];
