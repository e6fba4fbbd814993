/*
 * Holds the switch for picking a section plane by clicking, and the click handler that reads it. A
 * successful pick turns the switch off; a failed one leaves it on and tells the user what to
 * click.
 */
import { isPlanarFaceAt } from "#foundation/model/evaluation/find-topology.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";
import type { ViewportClick } from "#view/extensions/viewport-clicks.ts";

import { sectionAtFace } from "./section-at-face.ts";

/** While it is on, the next planar face that is clicked becomes the section plane. */
export const sectionFacePickStore = createStore(() => ({ isOn: false }));

export const setSectionFacePick = (isOn: boolean): void => sectionFacePickStore.setState({ isOn });

export const sectionFaceClick: ViewportClick = {
  id: "display.sectionFace",
  order: 200,
  duringTool: true,
  // Answers false while the switch is off, and true for every click while it is on, including one
  // that hits nothing.
  click({ state, pick }) {
    if (!sectionFacePickStore.getState().isOn) return false;
    const isPlanar = pick?.kind === "face" && isPlanarFaceAt(state.evaluation, pick.bodyId, pick.faceKey);
    // The section is set only after the planar test has passed. A face that sectionAtFace refuses
    // also ends in the notice.
    if (isPlanar && sectionAtFace(state, pick.bodyId, pick.faceKey)) setSectionFacePick(false);
    else notify("Click a planar face for the section plane.");
    return true;
  },
};
