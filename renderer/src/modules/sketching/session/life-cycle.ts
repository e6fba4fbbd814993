import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { afterSketchEdit } from "#foundation/model/profiles/following/after-sketch-edit.ts";
import { planeFrameOf } from "#foundation/model/references/resolve-plane.ts";
import { sketchGeometry } from "#foundation/model/sketch/sketch.ts";
import { followSources } from "#foundation/sketch-solver/follow-sources.ts";
import { documentStore } from "#store/document/document-store.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { refusedByLease } from "#store/document/refused-by-lease.ts";
import { commandsBlocked, leaseBusyMessage } from "#store/edit-lease.ts";
import { notify } from "#store/notices.ts";

import { analyse, commitEdit } from "./commit-edit.ts";
import { finishedStep } from "./finished-step.ts";
import { findRegions } from "./found-regions.ts";
import { openSession, planeOfFace, type SketchTarget } from "./open.ts";
import { cameraRequest, Editing, type SessionRuntime } from "./session-runtime.ts";
import type { SketchSession } from "./sketch-session.ts";
import { warmFont, writeTypedText } from "./text-actions.ts";

const CANNOT_FOLLOW =
  "Projected geometry moved with its source, but the sketch could not follow it; fix the constraints shown.";

/** From the document into a session, and back. */
export function lifeCycleActions(runtime: SessionRuntime) {
  const document = documentStore.getState;
  /** Before which step the rollback bar stood when the sketch was begun. */
  let barAtStart: string | null = null;

  function discard(): void {
    const { session } = runtime.editing;
    if (!session) return;
    runtime.editing.close();
    runtime.set({ session: null, camera: cameraRequest(runtime, "exit", session.frame) });
  }

  /** In front of a bar that was moved back meanwhile, the new step would lack the face that it lies on. */
  function rollForward(): void {
    const { features, rollbackBefore } = document();
    const stepsBefore = (bar: string | null): number => activeFeatures(features, bar).length;
    if (stepsBefore(rollbackBefore) < stepsBefore(barAtStart)) document().setRollback(barAtStart);
  }

  /** Under another writer's lease the drawing would be lost: it stays open. */
  function writeAndClose(session: SketchSession): boolean {
    const { features } = document();
    const step = finishedStep(session, features);
    if (step && refusedByLease()) return false;
    if (step && session.isNew) {
      rollForward();
      document().addFeature(step, [{ kind: "sketchProfile", featureId: step.id }]);
    } else if (step) {
      document().editFeatureParams(step.id, { ...sketchGeometry(step) }, afterSketchEdit(features, step));
    }
    // Only now: in between, the project would count as saved.
    discard();
    return true;
  }

  return {
    discard,

    /** Finishes the sketch that is open. Answers false when that can't be, or when the target is none to sketch on. */
    begin: (target: SketchTarget = {}): boolean => {
      // An open sketch would keep the agent that holds the document from going on, also with what it is just computing.
      if (commandsBlocked()) {
        notify(leaseBusyMessage(), "warning");
        return false;
      }
      const open = runtime.editing.session;
      if (open && !writeAndClose(open)) return false;
      const opened = openSession(document(), target);
      if (!opened) return false;
      document().leaveTool();
      // A value that was typed just before may have changed the sketch.
      const session = opened.isNew ? opened : (openSession(document(), target) ?? opened);
      document().clearSelection();
      barAtStart = document().rollbackBefore;
      runtime.editing = new Editing(runtime);
      runtime.set({ session, ...(session.planeLocked && { camera: cameraRequest(runtime, "enter", session.frame) }) });
      warmFont(runtime.editing);
      catchUp(runtime.editing, session);
      return true;
    },

    finish: async (): Promise<void> => {
      const { editing } = runtime;
      await writeTypedText(editing);
      await editing.queue(async (session) => {
        await findRegions(session);
        if (editing.session) writeAndClose(editing.session);
      });
    },

    /** Only a sketch that is new, empty and not yet bound to its plane. */
    rebaseOnFace: (bodyId: string, faceKey: string): boolean => {
      const { session } = runtime.editing;
      if (!session || session.planeLocked) return false;
      const plane = planeOfFace(document().evaluation, { bodyId, faceKey });
      const frame = plane && planeFrameOf(plane, document().evaluation);
      if (!plane || !frame) return false;
      const camera = cameraRequest(runtime, "enter", frame);
      runtime.set({ session: { ...session, plane, frame, planeLocked: true }, camera });
      return true;
    },

    /** Once every edit, drag and analysis has had its answer. */
    whenIdle: (): Promise<void> => runtime.editing.whenIdle(),
  };
}

/** The bodies may have changed since the sketch was stored. */
function catchUp(editing: Editing, { featureId, sketch }: SketchSession): void {
  const followed = followSources(sketch, findSketch(documentStore.getState().evaluation, featureId)).sketch;
  if (followed !== sketch) {
    const following = editing.queue(async () => {
      const hasFollowed = await commitEdit(editing, { sketch: followed, optional: [] });
      // Who only looks at the sketch has changed nothing: a step of undo would cost them what they could redo.
      editing.change((session) => (hasFollowed ? { baseline: session.sketch, past: [] } : { notice: CANNOT_FOLLOW }));
    });
    editing.beside(following);
  } else if (sketch.entities.length > 0) editing.beside(analyse(editing, sketch));
}
