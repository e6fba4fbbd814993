import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { currentCameraPose } from "#store/camera-channel.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import type { ProjectFileSaver } from "#store/project-file/saver-registry.ts";

import { uiStore } from "../ui-store.ts";

import { isolatedBodies, isolateWhenEvaluated } from "./isolate-when-evaluated.ts";
import { savedViewStateOf } from "./view-state-parts.ts";
import { parseWorkspaceState, type WorkspaceState } from "./workspace-state.ts";

/** Where the project's file has the camera; it stays there when no 3D view can move it. */
let savedPose: CameraPose | null = null;

/** How the window was left belongs to the project, but changing it leaves nothing unsaved. */
export const workspaceSaver: ProjectFileSaver = {
  id: "shell-ui.workspace",
  order: 410,
  save() {
    const pose = currentCameraPose() ?? savedPose;
    const isolated = isolatedBodies();
    const { rollbackBefore } = documentStore.getState();
    const workspace: WorkspaceState = {
      ...(pose && { pose }),
      ...(isolated && { isolated }),
      ...(uiStore.getState().selectThrough && { selectThrough: true }),
      ...(rollbackBefore !== null && { rollbackBefore }),
    };
    return Object.keys(workspace).length === 0 ? {} : { viewState: { workspace } };
  },
  load(project) {
    const { reopenAsLeft } = preferencesStore.getState();
    const document = documentStore.getState();
    const { pose, isolated, selectThrough, rollbackBefore } = reopenAsLeft
      ? parseWorkspaceState(savedViewStateOf(project).workspace)
      : {};

    savedPose = pose ?? null;
    if (project && !reopenAsLeft) document.setSectionEnabled(false);
    uiStore.getState().setSelectThrough(selectThrough === true);
    document.setRollback(rollbackBefore ?? null);
    isolateWhenEvaluated(isolated ?? null);
    // Once the project is open, so that nothing else moves the camera afterwards.
    if (pose) setTimeout(() => uiStore.getState().sendCamera({ kind: "pose", pose }));
  },
};
