/*
 * Draws the running extrude tool in the viewport and turns drags, typed values and clicks back
 * into changes of it. The view is derived from the document state on each call, and changes to the
 * tool go through `changeExtrude`, so the next view shows them. A drag fixes its zero point, axis
 * and snapper when it begins and from then on writes only distances. A click is offered first to
 * the choice of a target object and then to the choice of sketch regions.
 */
import { vecScale } from "#foundation/basics/math/vec3.ts";
import { faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import { intersectRayPlane } from "#foundation/viewing/camera/screen-rays.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { clickedFaceRef } from "#store/tools/picked-references.ts";
import { profileFromSelection } from "#store/tools/selected-references.ts";
import type { ToolClick, ToolViewContext, ViewportTool } from "#view/extensions/viewport-tool.ts";
import { axisDragGrab } from "#view/handles/axis-drag.ts";
import { chipLabel } from "#view/handles/chip-label.ts";
import type { DragPointer, DragSession } from "#view/handles/drag-session.ts";
import { roundFreeLength } from "#view/handles/round-to-step.ts";
import type { ToolView, ViewLabel } from "#view/handles/tool-view.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { extrudeArrowTip } from "#view/scene/handles/handles.ts";
import { createAxisSnapper, snapDragValue } from "#view/snapping/drag-snapping.ts";
import { clearSnapTarget } from "#view/snapping/published-snap.ts";

import { changeExtrude } from "./change-extrude.ts";
import { extrudeHandles, extrudeOrigin } from "./handles.ts";
import { isExtrudeTool, withDistance, withExtentTarget, withExtrudeOptions, withProfile, withTaper } from "./state.ts";

/**
 * Shared by the label, the drag and its revert, so a distance follows the same rules in
 * `withDistance` wherever it comes from.
 */
const setDistance = (distance: number): void => changeExtrude((tool, model) => withDistance(tool, distance, model));

function extrudeView({ state, preview }: ToolViewContext): ToolView {
  const { activeTool: tool, evaluation } = state;
  if (!isExtrudeTool(tool)) return {};
  const { profile, distance, extent = "distance", targetBodyId, previewError } = tool;
  const outline = profileOutline(evaluation, profile);
  // A body that the preview has and the evaluation lacks is the one being made: with a and b
  // evaluated and a, b and c previewed, it is c. If there is none, the extrusion changes an
  // existing body.
  const known = new Set(evaluation.bodies.map(({ id }) => id));
  const made = preview?.bodies.find(({ id }) => !known.has(id))?.id;
  // For a face this is the body that it belongs to, whatever `targetBodyId` says.
  const changed = profile.kind === "face" ? profile.face.bodyId : targetBodyId;
  const shown: ToolView = {
    typedValue: { negative: true },
    shownSketchIds: profile.kind === "sketch" ? [profile.featureId] : [],
    extrudePreviewBodyId: preview ? (made ?? changed ?? null) : null,
  };
  // Without an outline there is no place for an arrow or handles, but the preview and the sketch
  // are still shown.
  if (!outline) return shown;
  const { normal } = outline;
  const origin = extrudeOrigin(outline, tool);
  const handles = extrudeHandles(tool, outline);
  const arrow = { origin, normal, distance };
  // Stands at the arrow's tip and points the way the extrusion goes: against the normal for -4,
  // along it for 4 and also for 0.
  const length: ViewLabel = {
    key: "extrude",
    label: "Extrude distance",
    unit: "mm",
    value: distance,
    at: extrudeArrowTip(arrow),
    pointing: vecScale(normal, distance < 0 ? -1 : 1),
    from: origin,
    invalid: Boolean(previewError),
    takesTyping: true,
    commit: setDistance,
  };
  // The length is left out when something other than a distance ends the extrusion; the chips stay
  // as `extrudeHandles` gives them, and pass their values to `applyExtrudeValue`.
  return {
    ...shown,
    handles,
    arrow,
    labels: [
      ...(extent === "distance" ? [length] : []),
      ...handles.chips.map((chip) => chipLabel(chip, applyExtrudeValue)),
    ],
  };
}

/**
 * Null declines the drag: for another handle, another tool, or a profile that has no outline at
 * the moment.
 */
function beginExtrudeDrag(target: PickTarget, { ray }: DragPointer, state: DocumentState): DragSession | null {
  const { activeTool: tool, evaluation } = state;
  if (target.kind !== "extrudeHandle" || !isExtrudeTool(tool)) return null;
  const { profile, distance } = tool;
  const outline = profileOutline(evaluation, profile);
  if (!outline) return null;
  const { normal } = outline;
  const zero = extrudeOrigin(outline, tool);
  const face = profile.kind === "face" ? profile.face : null;
  // A face being extruded is named as moving, so that the drag doesn't catch on the very face that
  // it pushes.
  const snapper = createAxisSnapper(
    {
      zero,
      dir: normal,
      facing: normal,
      // A sketch has no place to go back to: without a distance there is nothing.
      start: face !== null,
      ...(face && { movingFaces: { bodyId: face.bodyId, faceKeys: [face.key] } }),
    },
    state,
  );
  // Takes the ray of the grab together with the distance at that moment, so the arrow doesn't jump
  // to the pointer: grabbed at 8 with a distance of 5, it gives 7 once the pointer is at 10.
  const distanceAt = axisDragGrab(zero, normal, ray, distance);
  return {
    move(pointer) {
      // A pointer without a ray leaves the distance as it was.
      if (pointer.ray) setDistance(snapDragValue(snapper, distanceAt(pointer.ray), pointer).value);
    },
    end: clearSnapTarget,
    // `distance` is the one read when the drag began, not the one last written.
    revert: () => setDistance(distance),
  };
}

/**
 * The result tells whether the handle is known here, not whether the value changed anything.
 */
function applyExtrudeValue(handle: string, value: number, isFree: boolean): boolean {
  // Only for the two lengths; the taper is an angle and rounds `value` by itself.
  const length = isFree ? roundFreeLength(value) : value;
  switch (handle) {
    case "extrude2":
      // The second side is measured away from the first, so a negative length ends at 0 instead of
      // crossing over.
      changeExtrude((tool) => withExtrudeOptions(tool, { distance2: Math.max(0, length) }));
      return true;
    case "extrudeStart":
      // No offset is stored as undefined, not as 0.
      changeExtrude((tool) => withExtrudeOptions(tool, { startOffset: length === 0 ? undefined : length }));
      return true;
    case "extrudeTaper":
      changeExtrude((tool) => withTaper(tool, isFree ? Math.round(value) : value));
      return true;
    default:
      return false;
  }
}

/** While the tool goes up to an object, a click says which. */
function clickExtrudeTarget({ state: { activeTool, evaluation }, item, ray }: ToolClick): boolean {
  if (!isExtrudeTool(activeTool) || activeTool.extent !== "toObject") return false;
  if (item?.kind === "face") {
    // A face that is no longer found yields neither normal nor centroid, and so no point below.
    const { normal, centroid } = faceRefAt(evaluation, item.bodyId, item.faceKey)?.signature ?? {};
    // Where the click meets the plane of the face. Without a ray the reference is made without a
    // point.
    const point = ray && normal && centroid && intersectRayPlane(ray.origin, ray.direction, centroid, normal);
    const face = clickedFaceRef({ ...item, ...(point && { point }) }, evaluation);
    if (face) changeExtrude((tool, model) => withExtentTarget(tool, { kind: "face", face }, model));
  } else if (item?.kind === "body") {
    const { bodyId } = item;
    changeExtrude((tool, model) => withExtentTarget(tool, { kind: "body", bodyId }, model));
  }
  // Also for a click on nothing usable: while a target is being chosen, the click must not go on
  // to `clickProfile` and change the profile.
  return true;
}

/** What is highlighted is what is extruded, also when other regions are clicked while the tool runs. */
function clickProfile({ state, item, additive = false }: ToolClick): boolean {
  const { activeTool } = state;
  // A tool that extrudes a face keeps it; sketch regions only replace other sketch regions.
  if (item?.kind !== "sketchProfile" || !isExtrudeTool(activeTool) || activeTool.profile.kind !== "sketch")
    return false;
  // A profile names a single sketch, so regions add up only within that one. An additive click on
  // another sketch starts a new selection.
  state.select(item, { additive: additive && activeTool.profile.featureId === item.featureId });
  // Read again, because `state` was taken before the selection changed.
  const selected = documentStore.getState();
  const profile = profileFromSelection(selected);
  // If the selection makes no profile, the tool keeps its former one, though the click still
  // counts as taken.
  if (profile) changeExtrude((tool, model) => withProfile(tool, profile, selected.features, model));
  return true;
}

export const extrudeViewportTool: ViewportTool = {
  kinds: ["extrude"],
  view: extrudeView,
  beginDrag: beginExtrudeDrag,
  applyHandleValue: applyExtrudeValue,
  // The order matters: the second handler is asked only when the first declines.
  click: (click) => clickExtrudeTarget(click) || clickProfile(click),
};
