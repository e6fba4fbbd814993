/*
 * Defines the commands that aim the camera and choose its projection. Aiming commands check the
 * selection or the current pose and then send a request through the UI store, without moving the
 * camera themselves. Projection commands write a preference instead: one command for each mode,
 * and one that steps through the modes in the order of PROJECTION_MODES.
 */
import { isPlanarFaceAt } from "#foundation/model/evaluation/find-topology.ts";
import { viewDirection } from "#foundation/viewing/camera/camera-pose.ts";
import { PROJECTION_MODES, type ProjectionMode } from "#foundation/viewing/camera/field-of-view.ts";
import { currentCameraPose } from "#store/camera-channel.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { selectedOfKind } from "#store/tools/selected-references.ts";

import { uiStore } from "../ui-store.ts";

import { availableIf } from "./available-if.ts";
import { nearestAxisDirection } from "./nearest-axis-direction.ts";

/**
 * Further search words for each mode. The Record type makes the compiler demand an entry when a
 * mode is added.
 */
const PROJECTION_KEYWORDS: Readonly<Record<ProjectionMode, readonly string[]>> = {
  orthographic: ["parallel", "ortho", "isometric"],
  adaptive: ["perspective with ortho faces", "auto", "fusion"],
  perspective: ["fov", "field of view", "depth"],
};

function nextProjection(): (typeof PROJECTION_MODES)[number] {
  const { projection } = preferencesStore.getState();
  const at = PROJECTION_MODES.findIndex(({ id }) => id === projection);
  // Past the last mode the lookup gives undefined and the first one follows. An unknown preference
  // is found at -1, so it also leads to the first.
  return PROJECTION_MODES[at + 1] ?? PROJECTION_MODES[0];
}

const PROJECTION_COMMANDS = PROJECTION_MODES.map(({ id, label }, index): Command => ({
  id: `view.projection.${id}`,
  label: `${label} projection`,
  group: "view",
  adaptive: false,
  separatorBefore: index === 0,
  keywords: ["projection", "camera", "view", id, ...PROJECTION_KEYWORDS[id]],
  // Reads the preference at each call, so the mark follows a change made elsewhere.
  checked: () => preferencesStore.getState().projection === id,
  availability: () => ENABLED,
  run: () => preferencesStore.getState().setPreference("projection", id),
}));

/** Commands for how the model is looked at. */
export const CAMERA_COMMANDS: readonly Command[] = [
  {
    id: "view.zoomToSelection",
    label: "Zoom to selection",
    group: "view",
    shortcut: "Z",
    keywords: ["frame", "focus", "fit selection", "zoom to"],
    availability: ({ selection }) => availableIf(selection.length > 0, "Nothing selected."),
    run: () => uiStore.getState().sendCamera({ kind: "fitSelection" }),
  },
  {
    id: "view.lookAt",
    label: "Look at face",
    group: "view",
    shortcut: "Space",
    keywords: ["normal to", "face on", "align view", "perpendicular"],
    availability(state) {
      // Only faces are counted, so a body selected along with one face does no harm, while two
      // faces are refused.
      const [face, ...others] = selectedOfKind(state, "face");
      if (!face || others.length > 0) return { enabled: false, reason: "Hover or select one planar face." };
      return isPlanarFaceAt(state.evaluation, face.bodyId, face.faceKey)
        ? { enabled: true, priority: 5 }
        : { enabled: false, reason: "Only planar faces can be viewed face-on." };
    },
    run(state) {
      const [face] = selectedOfKind(state, "face");
      // Whether the face is planar is settled in availability; here only a missing face is
      // handled, by doing nothing.
      if (face) uiStore.getState().sendCamera({ ...face, kind: "lookAtFace" });
    },
  },
  {
    id: "view.nearestOrtho",
    label: "Nearest ortho view",
    group: "view",
    adaptive: false,
    keywords: ["orthogonal", "snap view", "closest view", "align view", "square"],
    availability: () => availableIf(currentCameraPose() !== null, "The 3D view is not available."),
    run() {
      // The pose is fetched again, as it may have gone since availability was asked. A view
      // direction of [0.6, -0.6, 0.5] would become [1, 0, 0], the first axis winning the tie.
      const pose = currentCameraPose();
      if (!pose) return;
      uiStore.getState().sendCamera({ kind: "direction", direction: nearestAxisDirection(viewDirection(pose)) });
    },
  },
  ...PROJECTION_COMMANDS,
  {
    id: "view.projection",
    // A getter, because the name tells the mode that comes next and so changes with each run.
    get label() {
      return `Next projection (${nextProjection().label})`;
    },
    group: "view",
    shortcut: "Alt+P",
    adaptive: false,
    keywords: ["projection", "cycle", "toggle", "perspective", "orthographic", "adaptive"],
    availability: () => ENABLED,
    run() {
      // Must be read before the preference is set; afterwards nextProjection would already give
      // the mode after this one, and the notice would name the wrong one.
      const { id, label } = nextProjection();
      preferencesStore.getState().setPreference("projection", id);
      uiStore.getState().notify(`Projection: ${label}`);
    },
  },
];
