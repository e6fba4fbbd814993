import { useEffect, useRef } from "react";

import { panCamera } from "#foundation/viewing/camera/camera-moves.ts";
import type { ViewLabel } from "#view/handles/tool-view.ts";

import { toolCardBox } from "./panel-obstacles.ts";
import type { ViewSession } from "./view-session.ts";

const HEAD_PX = 24;
/** Room for an arrow's head and its value. */
const CLEAR_PX = 64;

/** When the tool's card opens or grows over a handle, the model moves down until the handle can be taken again. */
export function useRoomBelowCard(session: ViewSession, labels: readonly ViewLabel[]): void {
  const lastBottom = useRef(0);
  useEffect(() => {
    const card = labels.length > 0 ? toolCardBox(session.element) : undefined;
    const hasGrown = card && card.bottom > lastBottom.current;
    lastBottom.current = card?.bottom ?? 0;
    // Under a drag, moving the view would change the value.
    if (!hasGrown || session.input.dragsHandle || session.camera.isMoving) return;
    const hidden = labels
      .flatMap(({ at, from }) => (from ? [at, from] : [at]))
      .flatMap((point) => {
        const [x, y] = session.project(point) ?? [0, 0];
        return x > card.left - HEAD_PX && x < card.right + HEAD_PX && y > 0 && y < card.bottom ? y : [];
      });
    const clear = card.bottom + CLEAR_PX;
    if (hidden.length === 0 || clear + CLEAR_PX > session.heightPx) return;
    session.obey({
      kind: "pose",
      pose: panCamera(session.camera.pose, 0, clear - Math.min(...hidden), session.heightPx),
    });
  });
}
