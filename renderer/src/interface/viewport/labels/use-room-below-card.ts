import { useEffect, useRef } from "react";

import type { DocumentState } from "#store/document/document-state.ts";
import { isPickTool, isPreviewPending } from "#store/tools/active-tool.ts";
import type { ViewLabel } from "#view/handles/tool-view.ts";
import { handlePieces } from "#view/scene/handle-pieces.ts";

import type { ViewSession } from "../view-session.ts";

import { CardClearance } from "./card-clearance.ts";
import { sidePanelBoxes, toolButtonsBox, toolCardBox, viewCoverOf } from "./panel-obstacles.ts";

interface Run {
  readonly kind: string;
  readonly clearance: CardClearance;
}

/** When the tool's card covers a handle, the model moves until it is clear again, and back when the tool has ended. */
export function useRoomBelowCard(
  session: ViewSession,
  { activeTool }: DocumentState,
  labels: readonly ViewLabel[],
): void {
  const run = useRef<Run | null>(null);
  useEffect(() => {
    const { camera, element, picture } = session;
    if (run.current && run.current.kind !== activeTool?.kind) {
      const origin = run.current.clearance.originFrom(camera.destination);
      if (origin) camera.flyTo(origin, performance.now());
      run.current = null;
    }
    // While things are being picked, they stay where the user aims at them.
    if (!activeTool || isPickTool(activeTool)) return;
    // Under a drag, moving the view would change the value. Waiting for the preview makes one move do.
    if (session.input.dragsHandle || camera.isMoving || isPreviewPending(activeTool)) return;
    const card = toolCardBox(element);
    if (!card) return;
    run.current ??= { kind: activeTool.kind, clearance: new CardClearance() };
    const { size } = picture;
    const { left, right } = viewCoverOf(element);
    const buttons = toolButtonsBox(element);
    const between = { left: Math.max(left * size.width, buttons?.right ?? 0), right: (1 - right) * size.width };
    const panels = left + right > 0 ? sidePanelBoxes(element) : [];
    const covers = buttons ? [buttons, ...panels] : panels;
    const work = {
      values: labels.flatMap(({ at, from }) => (from ? [at, from] : [at])),
      handles: handlePieces(session.scene()),
    };
    const pose = run.current.clearance.poseFor(work, camera.pose, { size, card, covers, between });
    if (pose) camera.flyTo(pose, performance.now());
  });
}
