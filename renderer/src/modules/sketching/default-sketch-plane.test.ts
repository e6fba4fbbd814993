/*
 * Checks that the default plane follows the chosen grid until the camera sees that grid edge-on.
 * The grid and the camera source are shared module state, so the steps build on each other.
 */
import { afterEach, expect, it } from "vitest";

import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { applyStandardView } from "#foundation/viewing/camera/standard-views.ts";
import { setCameraPoseSource } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";

import { defaultSketchPlane } from "./default-sketch-plane.ts";

// The source outlives a test unless it is taken away.
afterEach(() => setCameraPoseSource(null));

it("starts on the chosen grid, and on the plane that faces the user when they see that from its edge", () => {
  documentStore.getState().setGridPlane("YZ");
  expect(defaultSketchPlane()).toBe("YZ");
  setCameraPoseSource(() => applyStandardView("right", DEFAULT_CAMERA));
  expect(defaultSketchPlane()).toBe("YZ");
  // From the front YZ is only a line, so XZ is answered though the stored grid is still YZ.
  setCameraPoseSource(() => applyStandardView("front", DEFAULT_CAMERA));
  expect(defaultSketchPlane()).toBe("XZ");
});
