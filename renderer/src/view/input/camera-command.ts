import { faceBounds } from "#foundation/model/evaluation/face-bounds.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { sketchShapes } from "#foundation/model/evaluation/sketch-shapes.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { setFieldOfView } from "#foundation/viewing/camera/camera-moves.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { fitCameraToBounds, keepInRoom, type ViewCover } from "#foundation/viewing/camera/fit-camera.ts";
import { itemBounds, type ShownItems } from "#foundation/viewing/camera/item-bounds.ts";
import { rollCamera, rollPlanView } from "#foundation/viewing/camera/level-camera.ts";
import { applyStandardView, viewAlongDirection, type StandardView } from "#foundation/viewing/camera/standard-views.ts";
import type { CameraCommand } from "#store/camera-channel.ts";

/** What the camera can be pointed at. */
export interface CameraSubject {
  /** Hidden bodies too. */
  readonly shown: ShownItems;
  readonly visibleBodies: readonly Bounds[];
  readonly selection: readonly SelectionItem[];
  /** The view's width over its height. */
  readonly aspect: number;
  readonly cover?: ViewCover;
}

/** A standard view of the model, or everything that is visible seen from where the camera stands. */
export type CameraOrder = CameraCommand | { readonly kind: "standardView"; readonly view: StandardView };

const STANDARD_VIEW_ORDERS: ReadonlySet<CameraOrder["kind"]> = new Set([
  "standardView",
  "home",
  "direction",
  "pose",
  "lookAlong",
  "lookAtFace",
]);

/** The adaptive projection shows these views in parallel. */
export const leadsToStandardView = ({ kind }: CameraOrder): boolean => STANDARD_VIEW_ORDERS.has(kind);

interface CameraRules {
  readonly keepZUp: boolean;
  /** In degrees, for what is framed anew. */
  readonly fov: number;
}

/** Where an order sends the camera; null when it leads nowhere. */
export function orderedPose(
  order: CameraOrder,
  pose: CameraPose,
  subject: CameraSubject,
  { keepZUp, fov }: CameraRules,
): CameraPose | null {
  const { shown, visibleBodies, selection, aspect, cover } = subject;
  // Before there is a body, the sketches are the model.
  const model =
    visibleBodies.length > 0 ? visibleBodies : shown.sketches.flatMap((one) => sketchShapes(one).bounds ?? []);
  const fitted = (from: CameraPose, boxes = model): CameraPose =>
    fitCameraToBounds(boxes, { ...from, fov }, aspect, cover);
  // An empty project shows the origin, in the middle of the whole view.
  const turned = (to: CameraPose): CameraPose => (model.length > 0 ? keepInRoom(pose, to, aspect, cover) : to);
  switch (order.kind) {
    case "standardView":
      return turned(applyStandardView(order.view, pose));
    case "home":
      return fitted(applyStandardView("iso", pose));
    case "fitAll":
      return fitted(pose);
    case "fitSelection": {
      const boxes = itemBounds(shown, selection);
      return fitted(pose, boxes.length > 0 ? boxes : model);
    }
    case "fitItems": {
      const boxes = itemBounds(shown, order.items);
      return boxes.length > 0 ? fitted(pose, boxes) : null;
    }
    case "fitBounds":
      return fitted(pose, [order.bounds]);
    case "direction":
      return turned(viewAlongDirection(order.direction, pose));
    case "lookAlong":
      return fitted(viewAlongDirection(order.direction, pose));
    case "lookAtFace": {
      const body = findBody(shown, order.bodyId);
      const face = body && findFace(body, order.faceKey);
      if (!face) return null;
      const facing = face.normal ? viewAlongDirection(face.normal, pose) : pose;
      const box = faceBounds(body.mesh, face);
      return box ? fitted(facing, [box]) : facing;
    }
    case "roll":
      return keepZUp ? rollPlanView(pose, order.degrees) : rollCamera(pose, order.degrees);
    case "pose":
      return setFieldOfView(order.pose, fov);
  }
}
