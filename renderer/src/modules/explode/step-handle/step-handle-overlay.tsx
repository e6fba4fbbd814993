/*
 * Draws the handle of the selected explode step over the 3D view and turns a drag along it into a
 * new distance. A press fixes the step and the starting distance, moves write a preview to the
 * playback store, and the release turns the last preview into one edit. The preview comes back
 * through the handle geometry, so the arrow follows the pointer before the document is touched.
 * Ending the drag in whatever way clears the preview.
 */
import { useLayoutEffect, useState, type PointerEvent, type ReactNode } from "react";

import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecDot, vecScale } from "#foundation/basics/math/vec3.ts";
import { distanceText } from "#foundation/basics/text/distance-text.ts";
import { useLengthUnit } from "#interface/kit/fields/use-length-unit.ts";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { DragHandles, placeOfPointer } from "#interface/viewport/drag-handles.tsx";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { editLeaseStore } from "#store/edit-lease.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { toolOrMeasureActive } from "#view/extensions/tool-or-measure-active.ts";
import { axisDragGrab } from "#view/handles/axis-drag.ts";

import { patchExplodeStep } from "../edits/view-actions.ts";
import { isExplodePanelOpen } from "../explode-panel-slice.ts";
import { explodePlaybackStore, setExplodePlaying } from "../playback/playback-store.ts";

import { explodeStepHandleGeometry, type StepHandle } from "./handle-geometry.ts";

interface OverlayProps {
  readonly host: Pick<ViewportHost, "project" | "rayAt" | "redraw" | "endHover">;
}

/**
 * Fixed at the press. `start` is what the release compares with, and `distanceAt` turns a later
 * pointer ray into a distance along the arrow.
 */
interface Drag {
  readonly pointerId: number;
  readonly index: number;
  readonly start: number;
  readonly distanceAt: ReturnType<typeof axisDragGrab>;
}

const [HEAD_LENGTH, HEAD_WIDTH, LABEL_OFFSET] = [12, 6, 12];
/**
 * `knob` is the radius that is drawn, while `line` and `grip` are the stroke width and the radius
 * that take the pointer. Those are larger for touch.
 */
const SIZES = { mouse: { knob: 6, line: 14, grip: 10 }, touch: { knob: 9, line: 36, grip: 16 } } as const;
/** The pointer can't tell a place along a line that points at the eye. */
const END_ON = 1 - 1e-6;

/** Follows whatever decides about the handle. */
function useStepHandle(): StepHandle | null {
  // The results of these hooks are dropped: they are here to render again when a value changes,
  // and the geometry is then read straight from the stores. Whatever `explodeStepHandleGeometry`
  // comes to depend on needs a hook here too.
  useSelected(explodePlaybackStore, ({ viewId, selectedStep }) => `${viewId} ${selectedStep}`);
  useSelected(explodePlaybackStore, ({ preview }) => preview);
  useSelected(editLeaseStore, ({ lease }) => lease);
  useSelected(documentStore, (state) => isExplodePanelOpen(state) && !toolOrMeasureActive(state) && !state.activeTool);
  useSelected(documentStore, () => currentTransformContext());
  return explodeStepHandleGeometry();
}

/** An arrow over the view, by which the selected step is made longer or shorter. */
export function ExplodeStepHandle({ host }: OverlayProps): ReactNode {
  const handle = useStepHandle();
  return handle && <Arrow host={host} handle={handle} />;
}

/** A drag ends with it, whatever takes it away. */
function Arrow({ host, handle }: OverlayProps & { readonly handle: StepHandle }): ReactNode {
  const tablet = useSelected(inputEnvironmentStore, (state) => state.tablet);
  const [isHovered, setHovered] = useState(false);
  const [drag, setDrag] = useState<Drag | null>(null);
  const unit = useLengthUnit();
  const isDragged = drag !== null;
  useEscapeHandler("drag", () => setDrag(null), { active: isDragged });
  // The cleanup runs when the drag ends and also when the arrow is unmounted in the middle of one,
  // so no preview outlives its drag. It depends on the boolean, so moves don't trigger it.
  useLayoutEffect(() => {
    if (isDragged) return () => explodePlaybackStore.setState({ preview: null });
    return undefined;
  }, [isDragged]);
  const base = host.project(handle.from);
  const tip = host.project(vecAdd(handle.from, vecScale(handle.direction, handle.distance)));
  // Without a projected place for both ends there is nothing to draw. The return has to stay below
  // the hooks, which must run in the same order on every render.
  if (!base || !tip) return null;

  function press(event: PointerEvent<SVGElement>): void {
    // A second pointer can't take over a running drag, and a mouse drags with its main button
    // only.
    if (drag || (event.pointerType === "mouse" && event.button !== 0)) return;
    const ray = host.rayAt(placeOfPointer(event));
    if (!ray || Math.abs(vecDot(ray.direction, handle.direction)) > END_ON) return;
    event.stopPropagation();
    // The capture keeps the moves coming once the pointer has left the narrow line.
    event.currentTarget.ownerSVGElement?.setPointerCapture(event.pointerId);
    setExplodePlaying(false);
    const { index, distance, from, direction } = handle;
    const distanceAt = axisDragGrab(from, direction, ray, distance);
    setDrag({ pointerId: event.pointerId, index, start: distance, distanceAt });
    // The preview starts at the present distance, so a press without a move ends in a release that
    // finds nothing to change.
    explodePlaybackStore.setState({ preview: { index, distance } });
  }

  function move(event: PointerEvent): void {
    const ray = host.rayAt(placeOfPointer(event));
    if (!drag || !ray) return;
    // The distance stops at 0 when the pointer is pulled back past the origin. It snaps to whole
    // numbers, or to two decimals with Shift: 12.346 becomes 12 or 12.35.
    const distance = roundTo(Math.max(0, drag.distanceAt(ray)), event.shiftKey ? 2 : 0);
    explodePlaybackStore.setState({ preview: { index: drag.index, distance } });
    host.redraw();
  }

  function release(): void {
    // Read before the drag ends, because the end of the drag clears the preview.
    const { preview } = explodePlaybackStore.getState();
    setDrag(null);
    if (!drag || !preview || preview.distance === drag.start) return;
    patchExplodeStep(drag.index, { distance: preview.distance });
  }

  const sizes = SIZES[tablet ? "touch" : "mouse"];
  const shaft = { x1: base[0], y1: base[1], x2: tip[0], y2: tip[1] };
  const hit = {
    className: "kor-handle-hit",
    onPointerDown: press,
    onPointerEnter({ pointerType }: PointerEvent) {
      host.endHover();
      // A finger doesn't hover, so a touch must not leave the arrow highlighted.
      setHovered(pointerType !== "touch");
    },
    onPointerLeave: () => setHovered(false),
  };
  return (
    <DragHandles
      aria-label="Explode step handle"
      data-explode-handle=""
      draggedBy={drag?.pointerId}
      onHandleMove={move}
      onHandleRelease={release}
    >
      <g data-active={isDragged || isHovered || undefined}>
        <line className="kor-handle-line" {...shaft} />
        <path d={headPath(base, tip)} />
        <circle className="kor-handle-knob" cx={tip[0]} cy={tip[1]} r={sizes.knob} />
        <line {...hit} {...shaft} strokeWidth={sizes.line} data-explode-arrow={handle.index} />
        <circle {...hit} cx={tip[0]} cy={tip[1]} r={sizes.grip} data-explode-knob={handle.index} />
        {isDragged && (
          <text x={tip[0] + LABEL_OFFSET} y={tip[1] - LABEL_OFFSET}>
            {distanceText(handle.distance, unit)}
          </text>
        )}
      </g>
    </DragHandles>
  );
}

function headPath(base: Vec2, tip: Vec2): string {
  // When both ends fall on one point the length is 0. Dividing by 1 instead gives a direction of
  // [0, 0], and the head shrinks to that point rather than turning into NaN.
  const length = Math.hypot(tip[0] - base[0], tip[1] - base[1]) || 1;
  const [x, y] = [(tip[0] - base[0]) / length, (tip[1] - base[1]) / length];
  // Steps back from the tip along the shaft and then sideways. From [0, 0] to [100, 0] the corners
  // are 88,-6 and 88,6.
  const corner = (side: number): string =>
    `${tip[0] - HEAD_LENGTH * x + side * HEAD_WIDTH * y},${tip[1] - HEAD_LENGTH * y - side * HEAD_WIDTH * x}`;
  return `M${tip[0]},${tip[1]}L${corner(1)}L${corner(-1)}Z`;
}
