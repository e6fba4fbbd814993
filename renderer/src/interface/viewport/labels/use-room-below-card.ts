import { useEffect, useRef } from "react";

import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";
import { isMeshBodyId } from "#foundation/model/reference-mesh/display-body.ts";
import { itemBounds } from "#foundation/viewing/camera/item-bounds.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { isFeatureTool, isPickTool, isPreviewPending } from "#store/tools/active-tool.ts";
import { draftPicksMeshes } from "#store/tools/draft-tools.ts";
import type { ViewLabel } from "#view/handles/tool-view.ts";
import { changedBounds, handlePieces } from "#view/scene/place-of-work.ts";

import type { ViewSession } from "../view-session.ts";

import { CardClearance, type PlaceOfWork } from "./card-clearance.ts";
import { sidePanelBoxes, toolButtonsBox, toolCardBox, viewCoverOf } from "./panel-obstacles.ts";

interface Run {
  readonly kind: string;
  readonly clearance: CardClearance;
  /** The steps at its start. */
  readonly features: DocumentState["features"];
}

/**
 * When the tool's card covers a handle or what the tool works on, the model moves down until it is clear again. After a
 * tool that was cancelled, it moves back.
 */
export function useRoomBelowCard(session: ViewSession, state: DocumentState, labels: readonly ViewLabel[]): void {
  const { activeTool } = state;
  const run = useRef<Run | null>(null);
  useEffect(() => {
    if (run.current && run.current.kind !== activeTool?.kind) {
      const { clearance, features } = run.current;
      const origin = state.features === features ? clearance.originFrom(session.camera.pose) : null;
      if (origin) session.camera.flyTo(origin, performance.now());
      run.current = null;
    }
    // While things are being picked, they stay where the user aims at them.
    if (!activeTool || isPickTool(activeTool)) return;
    // Under a drag, moving the view would change the value. Waiting for the preview makes one move do.
    if (session.input.dragsHandle || session.camera.isMoving || isPreviewPending(activeTool)) return;
    const card = toolCardBox(session.element);
    if (!card) return;
    run.current ??= { kind: activeTool.kind, clearance: new CardClearance(), features: state.features };
    const { size } = session.picture;
    const { left, right } = viewCoverOf(session.element);
    const buttons = toolButtonsBox(session.element);
    const between = { left: Math.max(left * size.width, buttons?.right ?? 0), right: (1 - right) * size.width };
    const panels = left + right > 0 ? sidePanelBoxes(session.element) : [];
    const covers = buttons ? [buttons, ...panels] : panels;
    const work = placeOfWork(session, state, labels);
    const pose = run.current.clearance.poseFor(work, session.camera.pose, { size, card, covers, between });
    if (pose) session.camera.flyTo(pose, performance.now());
  });
}

export function placeOfWork(
  session: Pick<ViewSession, "scene" | "visibleBodies">,
  state: Pick<DocumentState, "evaluation" | "activeTool">,
  labels: readonly ViewLabel[],
): PlaceOfWork {
  const { bodies, sketches } = state.evaluation;
  const scene = session.scene();
  const shown = session.visibleBodies().filter(({ id }) => !isMeshBodyId(id));
  const { activeTool } = state;
  const worksOnMeshes = activeTool !== null && isFeatureTool(activeTool) && draftPicksMeshes(activeTool.draft);
  const meshes = worksOnMeshes ? session.visibleBodies().filter(({ id }) => isMeshBodyId(id)) : [];
  return {
    values: labels.flatMap(({ at, from }) => (from ? [at, from] : [at])),
    handles: handlePieces(scene),
    held: [...itemBounds({ bodies, sketches, datums: [] }, scene.selection), ...meshes].map(boxCorners),
    changed: changedBounds(shown, bodies).map(boxCorners),
  };
}
