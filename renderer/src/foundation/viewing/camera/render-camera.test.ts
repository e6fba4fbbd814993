/*
 * Checks the angles reported for a view, and that the fitted camera fills the picture exactly up
 * to the margin. The second test projects the corners of each box back to pixels, so it covers the
 * pose and the matrices together.
 */
import { expect, it } from "vitest";

import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";

import { viewProjection } from "./camera-matrices.ts";
import { describeCameraView, renderCameraPose, type RenderView } from "./render-camera.ts";
import { projectToScreen } from "./screen-rays.ts";

it.each<readonly [RenderView, number, number]>([
  ["iso", -45, 36],
  ["front", -90, 0],
  ["left", 180, 0],
  ["bottom", -90, -90],
  [{ azimuth: 30, elevation: 20 }, 30, 20],
])("tells the angles of %j", (view, azimuth, elevation) => {
  // Only a standard view has a name; for free angles the key must be absent.
  const name = typeof view === "string" ? { name: view } : {};
  expect(describeCameraView(view, "perspective")).toEqual({ ...name, azimuth, elevation, projection: "perspective" });
});

const boxes = [
  { min: [10, -4, 3], max: [90, 8, 20] },
  { min: [5, 5, 5], max: [5.02, 5.03, 5.01] },
  { min: [-4e5, -1e5, 0], max: [4e5, 1e5, 1e4] },
] as const;

it.each(["orthographic", "perspective"] as const)(
  "frames small and huge boxes up to the margin in %s",
  (projection) => {
    for (const box of boxes) {
      for (const view of ["iso", "top", { azimuth: 77, elevation: -30 }] as const) {
        const pose = renderCameraPose(view, projection, box, 1.5, { margin: 0.1, orbit: 15 });
        const corners = boxCorners(box).map((corner) => projectToScreen(viewProjection(pose, 1.5), corner, 150, 100));
        // Distance from the middle of a 150 by 100 picture, where 1 is the edge. A corner behind
        // the eye counts as pixel 0, which gives 1 and fails the test.
        const used = corners.map((corner) =>
          Math.max(Math.abs((corner?.[0] ?? 0) / 75 - 1), Math.abs((corner?.[1] ?? 0) / 50 - 1)),
        );
        // A margin of 0.1 on both sides leaves 1 − 2 · 0.1 = 0.8.
        expect(Math.max(...used)).toBeCloseTo(0.8, 2);
      }
    }
  },
);
