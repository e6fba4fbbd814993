import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import {
  isReferenceImage,
  type ReferenceImageFeature,
} from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { createStore } from "#store/observable.ts";
import { TOOL_IS_ACTIVE } from "#store/tools/active-tool.ts";

import { calibrateImage } from "./placement/image-placement.ts";

interface CanvasState {
  /** The image that is being scaled to a known distance, and the points picked so far, in the image's plane. */
  readonly calibration: { readonly featureId: string; readonly points: readonly Vec2[] } | null;
  readonly decalsHidden: boolean;
  /** While a slider is dragged. */
  readonly opacityPreview: { readonly featureId: string; readonly opacity: number } | null;
}

/** How pictures are shown and worked on in this window; no part of the project. */
export const canvasStore = createStore<CanvasState>(() => ({
  calibration: null,
  decalsHidden: false,
  opacityPreview: null,
}));

export const toggleDecals = (): void => canvasStore.setState(({ decalsHidden }) => ({ decalsHidden: !decalsHidden }));

export function startCalibration(featureId: string): void {
  if (documentStore.getState().activeTool) notify(TOOL_IS_ACTIVE, "warning");
  else canvasStore.setState({ calibration: { featureId, points: [] } });
}

export const cancelCalibration = (): void => canvasStore.setState({ calibration: null });

export const addCalibrationPoint = (point: Vec2): void =>
  canvasStore.setState(({ calibration }) =>
    calibration && calibration.points.length < 2
      ? { calibration: { ...calibration, points: [...calibration.points, point] } }
      : {},
  );

export function referenceImageById(
  { features }: Pick<DocumentState, "features">,
  id: string,
): ReferenceImageFeature | undefined {
  const step = features.find((feature) => feature.id === id);
  return step && isReferenceImage(step) ? step : undefined;
}

export function onlySelectedImage(state: Pick<DocumentState, "features" | "selection">): string | undefined {
  const [item, another] = state.selection;
  return item?.kind === "feature" && !another ? referenceImageById(state, item.featureId)?.id : undefined;
}

/** Puts the picked points so far apart. Answers why that was impossible, and then goes on. */
export function applyCalibration(distance: number): string | null {
  const { calibration } = canvasStore.getState();
  const [a, b] = calibration?.points ?? [];
  if (!calibration || !a || !b) return "Pick two points first.";
  const state = documentStore.getState();
  const image = referenceImageById(state, calibration.featureId);
  if (!image) return "The image step no longer exists.";
  const calibrated = calibrateImage(image, a, b, distance);
  if (!calibrated) return "Pick two different points and a distance above 0.";
  state.editFeatureParams(image.id, { ...calibrated });
  cancelCalibration();
  return null;
}
