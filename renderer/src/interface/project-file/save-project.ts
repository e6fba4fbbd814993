/*
 * Writes the project to a file and brings the store up to date with the result. Calls of save and
 * saveAs wait in one queue; saveProject shows the busy state and turns errors into loadError,
 * while writeProject does the work. Since the user may edit or open another project meanwhile,
 * writeProject captures its input first and takes over the new path and saved mark only if the
 * same project is still open.
 */
import { oneAtATime } from "#foundation/basics/values/one-at-a-time.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { withProjectName } from "#foundation/model/project-file/write-project.ts";
import { changesMade } from "#store/document/changes-made.ts";
import { rememberProject } from "#store/document/remember-project.ts";
import { whenOpenSketchSolved } from "#store/document/sketch-session-probe.ts";
import { notify } from "#store/notices.ts";

import { withOpenSketch } from "./open-sketch.ts";
import { hasOpenToolChange } from "./open-tool-change.ts";
import { nameByFile, sanitizeProjectFileName } from "./project-file-name.ts";
import type { ProjectFileRuntime } from "./project-file-runtime.ts";
import type { ProjectFileState } from "./project-file-state.ts";
import { projectText } from "./project-text.ts";
import { failureText, readingProblem } from "./read-project-text.ts";
import { isNamedByFile, takeNameOfFile } from "./take-name-of-file.ts";
import { projectThumbnail } from "./thumbnail.ts";

const SAVED_WITHOUT_CHANGE = "Saved without the change that is still open: choose Done, then save again.";

type Outcome = "saved" | "failed" | "cancelled";

export function saveActions(runtime: ProjectFileRuntime): Pick<ProjectFileState, "save" | "saveAs"> {
  const inTurn = oneAtATime();
  let asked = 0;
  let cancelled = 0;
  const save = (forceDialog: boolean): Promise<boolean> => {
    asked += 1;
    const number = asked;
    // Remembered when the save is asked for, so one that waited in the queue does not write a
    // project opened since.
    const isStillOpen = rememberProject(runtime.document);
    return inTurn(async () => {
      await Promise.all([changesMade(runtime.document), whenOpenSketchSolved()]);
      // Whoever pressed the key twice has cancelled both.
      if (number <= cancelled || !isStillOpen()) return false;
      const outcome = await saveProject(runtime, forceDialog);
      // If requests 1 and 2 are both asked before the dialog of 1 is cancelled, this becomes 2:
      // request 2 then ends without a dialog, and a later request 3 runs.
      if (outcome === "cancelled") cancelled = asked;
      return outcome === "saved";
    });
  };
  return { save: () => save(false), saveAs: () => save(true) };
}

async function saveProject(runtime: ProjectFileRuntime, forceDialog: boolean): Promise<Outcome> {
  const { set } = runtime;
  set({ saving: true, busyMessage: "Saving…" });
  try {
    return await writeProject(runtime, forceDialog);
  } catch (error) {
    set({ loadError: failureText(error, "Could not save the project") });
    return "failed";
  } finally {
    set({ saving: false, busyMessage: null });
  }
}

async function writeProject(runtime: ProjectFileRuntime, forceDialog: boolean): Promise<Outcome> {
  const { get, set, document, host, changes } = runtime;
  // The user may go on working, or open another project: this is what gets saved, and where.
  const state = document.getState();
  const isStillOpen = rememberProject(document);
  const takesName = isNamedByFile(runtime);
  // Not awaited here: the text takes the promise as it is, and the picture is kept for the runtime
  // further down.
  const thumbnail = projectThumbnail(state, runtime.thumbnail);
  const { filePath: path, createdAt } = get();
  // Taken before the first await, so edits made during the writing still count as unsaved
  // afterwards.
  const mark = changes.mark();
  const steps = withOpenSketch(state);
  const text = await projectText(state, { createdAt, thumbnail, namedByFile: takesName });
  const suggestedName = `${sanitizeProjectFileName(state.projectName)}.orvk`;
  // The name may depend on the place that the user has yet to choose, so the host gets a function.
  // A project with a name of its own keeps it, and its text is used unchanged.
  const textAt = (chosen: string | null): string => {
    const name = (takesName && nameByFile(chosen)) || state.projectName;
    return name === state.projectName ? text : withProjectName(text, name);
  };
  const saving = host().files.saveProject(textAt, { path, suggestedName, forceDialog });
  // A text that can't be read again does not stop the writing; the problem is reported once the
  // file is in place.
  const problem = readingProblem(text);
  const [place, picture] = await Promise.all([saving, thumbnail]);
  if (!place) return "cancelled";
  if (isStillOpen()) {
    runtime.thumbnail = picture;
    // Has to come before the new filePath is set, because isNamedByFile compares the name with the
    // former path.
    takeNameOfFile(runtime, place.path);
    set({ filePath: place.path ?? path });
  }
  // Returns before setSaved, so the project stays unsaved although a file was written.
  if (problem !== null) {
    set({ loadError: unreadableText(problem, steps) });
    return "failed";
  }
  if (isStillOpen()) {
    changes.setSaved(mark);
    set({ lastSavedAt: new Date().toISOString(), loadError: null });
    runtime.followChanges();
    if (hasOpenToolChange(state)) notify(SAVED_WITHOUT_CHANGE, "warning");
  }
  return "saved";
}

/** Names the step by the name that the user knows it by. */
function unreadableText(problem: string, steps: readonly FeatureRecord[]): string {
  // A problem at features[2] names steps[2], the third step; a message of another form falls back
  // to the project as a whole.
  const [, index] = /^Invalid project file at features\[(\d+)\]/u.exec(problem) ?? [];
  const step = index === undefined ? undefined : steps[Number(index)];
  const place = step ? `the step “${step.name}”` : "the project";
  return `The project was saved, but this file can't be opened again until ${place} is mended. ${problem}`;
}
