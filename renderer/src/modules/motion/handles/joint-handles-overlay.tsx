/*
 * Lets joints be dragged by handles drawn over the viewport. A press makes a grab from the
 * pointer's ray, each move asks that grab for a wanted value, which is snapped and written to the
 * live pose, and a release ends the drag with the pose left where it is. Escape goes back to the
 * pose from before the press. The drag itself is state of the outer component, because it also
 * decides whether the handles stay mounted.
 */
import { useState, type PointerEvent, type ReactNode } from "react";

import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { clampDofValues, dofValue, setDofValue } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { DragHandles, placeOfPointer } from "#interface/viewport/drag-handles.tsx";
import { isJointsPanelOpen, jointToolStore } from "#modules/assembly/index.ts";
import { currentAssembly } from "#store/assembly/commit-assembly.ts";
import { getPose, resetPose, setPose, type PoseState } from "#store/assembly/live-pose.ts";
import { useAssemblyScene } from "#store/assembly/use-assembly-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { editLeaseStore } from "#store/edit-lease.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { currentBodyTransforms } from "#view/extensions/body-transforms.ts";
import { toolOrMeasureActive } from "#view/extensions/tool-or-measure-active.ts";

import { motionCheckStore } from "../motion-check-store.ts";
import { setMotionPlaying } from "../player.ts";

import { handleOutline } from "./handle-outline.ts";
import { beginJointDrag, snapJointValue, type JointGrab, type Project } from "./joint-drag.ts";
import { JointHandleShape } from "./joint-handle-shape.tsx";
import { jointHandles, type JointHandle } from "./joint-handles.ts";

interface OverlayProps {
  readonly host: Pick<ViewportHost, "project" | "rayAt" | "redraw" | "endHover">;
}

interface Drag {
  readonly pointerId: number;
  /** As it was when it was grabbed. */
  readonly handle: JointHandle;
  /**
   * Remembers the way it came, so that a ring can be turned past 360°; it needs the moves in their
   * order.
   */
  readonly grab: JointGrab;
  /**
   * Starts as the handle's own value, then follows what `moveJoint` returns.
   */
  readonly value: number;
  /** The pose from before, for whoever thinks better of it. */
  readonly former: PoseState;
}

/**
 * Takes a joint to drag, an open motion bar or joints panel, and nothing else that claims the
 * document or the pointer.
 */
function useHandlesVisible(): boolean {
  const barOpen = useSelected(motionCheckStore, (state) => state.barOpen);
  const isLeased = useSelected(editLeaseStore, ({ lease }) => lease !== null);
  // It waits for a click on faces and edges that the handles may cover.
  const isJoining = useSelected(jointToolStore, ({ jointTool }) => jointTool !== null);
  return useSelected(
    documentStore,
    (state) =>
      state.assemblyDocument.assembly.joints.length > 0 &&
      (barOpen || isJointsPanelOpen(state)) &&
      !isLeased &&
      !isJoining &&
      !state.activeTool &&
      !toolOrMeasureActive(state),
  );
}

/** Rings and arrows over the view, by which joints are dragged. */
export function JointHandlesOverlay({ host }: OverlayProps): ReactNode {
  // Kept above `Handles` so that a lease taken in the middle of a drag does not unmount the layer
  // that holds the pointer.
  const [drag, setDrag] = useState<Drag | null>(null);
  // The hook has to come first: behind `drag !== null ||` it would be skipped during a drag, and
  // React needs the same hooks on each render.
  return (useHandlesVisible() || drag !== null) && <Handles host={host} drag={drag} setDrag={setDrag} />;
}

/** Turning the camera moves no handle in space. */
const handlesOf = rememberLast(jointHandles);

/** Sets the live pose, and answers the value that the handle stands at. */
function moveJoint(handle: JointHandle, wanted: number, free: boolean): number {
  const assembly = currentAssembly();
  // The saved poses serve as snapping points: with one at 37°, a wanted 36° becomes 37°.
  const poses = assembly.poses.map(({ values }) => dofValue(values, handle.dof));
  const value = snapJointValue(handle, wanted, { free, poses });
  // Starts from the current pose, so joints not coupled to this one keep their values. A driven
  // joint is moved through its coupling: an arm geared at −0.5 and set to 90° gives the coupling
  // −180.
  setPose(clampDofValues(assembly, setDofValue(assembly, getPose().values, handle.dof, value)), "user");
  return value;
}

interface HandlesProps extends OverlayProps {
  readonly drag: Drag | null;
  readonly setDrag: (drag: Drag | null) => void;
}

function Handles({ host, drag, setDrag }: HandlesProps): ReactNode {
  const scene = useAssemblyScene();
  const tablet = useSelected(inputEnvironmentStore, (state) => state.tablet);
  const handles = handlesOf(scene, documentStore.getState().evaluation, getPose().values, currentBodyTransforms());
  const project: Project = (point) => host.project(point);

  function press(event: PointerEvent<SVGElement>, handle: JointHandle): void {
    // A second finger can't take over a running drag. The button counts for a mouse alone; touch
    // and pen go through.
    if (drag || (event.pointerType === "mouse" && event.button !== 0)) return;
    const ray = host.rayAt(placeOfPointer(event));
    const grab = ray && beginJointDrag(handle, ray, placeOfPointer(event), project);
    // Without a grab the event is left alone and goes on to the view beneath.
    if (!grab) return;
    event.stopPropagation();
    // With the capture on the surrounding svg, later moves still arrive once the pointer has left
    // the thin shape of the handle.
    event.currentTarget.ownerSVGElement?.setPointerCapture(event.pointerId);
    // Stopped before the former pose is read below, so that playback neither moves the joint under
    // the pointer nor outdates what Escape returns to.
    setMotionPlaying(false);
    setDrag({ pointerId: event.pointerId, handle, grab, value: handle.value, former: getPose() });
  }

  function move(event: PointerEvent): void {
    const wanted = drag?.grab(host.rayAt(placeOfPointer(event)), placeOfPointer(event)) ?? null;
    // Without a usable value the pose stays as the last move left it.
    if (!drag || wanted === null) return;
    // Shift turns the snapping off but not the limits: 80° within ±45° still gives 45°.
    setDrag({ ...drag, value: moveJoint(drag.handle, wanted, event.shiftKey) });
    host.redraw();
  }

  function drop(): void {
    if (!drag) return;
    const { values, source } = drag.former;
    // A null source can't be handed to `setPose`; the reset brings that state back.
    if (source === null) resetPose();
    else setPose(values, source);
    setDrag(null);
    host.redraw();
  }
  // Escape is claimed during a drag alone and is otherwise left to the rest of the chain.
  useEscapeHandler("drag", drop, { active: drag !== null });

  return (
    <DragHandles
      aria-label="Joint handles"
      data-joint-handles=""
      draggedBy={drag?.pointerId}
      onHandleMove={move}
      onHandleRelease={() => setDrag(null)}
    >
      {handles.map((handle) => {
        // Null when the handle can't be projected whole, such as a ring that reaches behind the
        // eye; it is then left out.
        const outline = handleOutline(handle, project);
        return (
          outline && (
            <JointHandleShape
              key={handle.dof}
              handle={handle}
              outline={outline}
              draggedTo={drag?.handle.dof === handle.dof ? drag.value : null}
              tablet={tablet}
              onEnter={() => host.endHover()}
              onPress={(event) => press(event, handle)}
            />
          )
        );
      })}
    </DragHandles>
  );
}
