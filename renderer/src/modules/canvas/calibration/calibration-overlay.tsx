/*
 * Lies over the viewport while an image is being calibrated and turns presses into points on that
 * image. A press becomes a ray, the ray is cut with the image's plane, and the hit is stored as
 * plane coordinates in the canvas store. The stored points come back through the same store and
 * are projected to the screen as circles, joined by a line once there are two.
 */
import type { PointerEvent, ReactNode } from "react";

import { planeCoordinates, planePoint } from "#foundation/model/references/plane-frame.ts";
import { intersectRayPlane } from "#foundation/viewing/camera/screen-rays.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { addCalibrationPoint, canvasStore, referenceImageById } from "../canvas-store.ts";
import { placedImageFrame } from "../placement/image-placement.ts";

import "./calibration-overlay.css";

interface CalibrationOverlayProps {
  readonly host: Pick<ViewportHost, "rayAt" | "project">;
}

/** Takes the clicks on the image that is being calibrated, and marks them. */
export function CalibrationOverlay({ host }: CalibrationOverlayProps): ReactNode {
  const calibration = useSelected(canvasStore, (state) => state.calibration);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  const image = useSelected(documentStore, (state) => calibration && referenceImageById(state, calibration.featureId));
  const frame = image && placedImageFrame(image, evaluation);
  // Without a frame there is no plane to pick on or to project the marks from.
  if (!calibration || !frame) return null;

  const isPicking = calibration.points.length < 2;
  const pick = (event: PointerEvent): void => {
    // With two points picked, presses are no longer held back here.
    if (event.button !== 0 || !isPicking) return;
    // Stopped before the ray is cast, so a press that hits nothing is used up as well.
    event.stopPropagation();
    const ray = host.rayAt([event.clientX, event.clientY]);
    if (!ray) return;
    const point = intersectRayPlane(ray.origin, ray.direction, frame.origin, frame.normal);
    if (!point) return notify("The image plane is edge-on: turn the view to pick on it.");
    // Plane coordinates rather than screen positions, so a point keeps its place on the image when
    // the view turns.
    const { u, v } = planeCoordinates(frame, point);
    addCalibrationPoint([u, v]);
  };
  // A point that cannot be projected gets no mark. The line needs both marks, so it goes too.
  const marks = calibration.points.flatMap(([u, v]) => {
    const place = host.project(planePoint(frame, u, v));
    return place ? [place] : [];
  });
  return (
    <svg
      className="kor-calibration"
      data-picking={isPicking || undefined}
      aria-hidden
      onPointerDown={pick}
      // Otherwise the press would take the focus from the field that asks for the distance.
      onMouseDown={(event) => event.preventDefault()}
    >
      {marks.length === 2 && <polyline points={marks.join(" ")} />}
      <path d={marks.map(([x, y]) => `M${x - 5} ${y}a5 5 0 1 0 10 0a5 5 0 1 0-10 0`).join("")} />
    </svg>
  );
}
