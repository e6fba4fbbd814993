import type { WorldAxis } from "#foundation/model/references/axis-refs.ts";
import { viewDirection, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { sectionNormal } from "#foundation/viewing/section/section-plane.ts";
import { currentCameraPose, sendCameraCommand } from "#store/camera-channel.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { viewedSection } from "#store/document/view-state.ts";

import { setSectionFacePick } from "./face-pick.ts";

/** Cos 35°: what looks less straight along an axis looks along none. */
const ALONG_AXIS = 0.81915;

interface ViewedAxis {
  readonly axis: WorldAxis;
  readonly eyeOnPositiveSide: boolean;
}

/** Null while there is no view, or one from between the axes. */
export function sectionAxisFromView(pose: CameraPose | null): ViewedAxis | null {
  if (!pose) return null;
  const [x, y, z] = viewDirection(pose);
  const sides = [
    { axis: "X", toEye: x },
    { axis: "Y", toEye: y },
    { axis: "Z", toEye: z },
  ] as const;
  const side = sides.find(({ toEye }) => Math.abs(toEye) >= ALONG_AXIS);
  return side ? { axis: side.axis, eyeOnPositiveSide: side.toEye > 0 } : null;
}

/** What faces the viewer is taken away, unless the plane was chosen before. */
export function turnSectionOn(state: DocumentState): void {
  const viewed = state.viewState.sectionPlane ? null : sectionAxisFromView(currentCameraPose());
  if (viewed) {
    state.setSectionAxis(viewed.axis);
    state.setSectionFlipped(!viewed.eyeOnPositiveSide);
  }
  state.setSectionEnabled(true);
}

/** Straight at the cut, from the side that is taken away. */
export function lookAtSection(): void {
  const { viewState } = documentStore.getState();
  sendCameraCommand({ kind: "lookAlong", direction: sectionNormal(viewedSection(viewState)) });
}

export function showSectionOnly(state: DocumentState, isOn: boolean): void {
  state.setViewToggle("sectionOnly", isOn);
  if (!isOn) return;
  // The cut alone has no faces to click.
  setSectionFacePick(false);
  lookAtSection();
}
