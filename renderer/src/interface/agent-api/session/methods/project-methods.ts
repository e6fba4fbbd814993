/*
 * Starts, opens and saves projects for API clients. No handler here runs inside a transaction, and
 * the two that replace the document also need a writable session and a host that reports no
 * unsaved changes. The work goes to the host's own project access, or to one built on the store
 * when the host has none. Answers are put together after the new state has settled, so name,
 * revision and summary belong to the project just loaded.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import { ProjectFileError } from "#foundation/model/document/validation-context.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { whenSavedStateLoaded } from "#store/project-file/saver-registry.ts";

import { ApiError } from "../../errors/api-error.ts";
import { summaryAfterChange } from "../evaluation-report.ts";
import { PROJECT_MEDIA_TYPE, refuseOtherEnding } from "../file-endings.ts";
import type { ApiHandlerContext } from "../handler-context.ts";
import { readHostFile, writeHostFile } from "../host-files.ts";
import { plainProject } from "../plain-project.ts";
import type { ApiSessionHost, ProjectAccess } from "../session-host.ts";

import type { SessionMethods } from "./session-method.ts";

const projectOf = ({ host, store }: ApiHandlerContext): ProjectAccess => host.project ?? plainProject(store);

/**
 * Only a literal true refuses: a host that has no hasUnsavedChanges counts as having nothing to
 * lose.
 */
function refuseDiscarding(host: ApiSessionHost, what: string): void {
  if (host.hasUnsavedChanges?.() !== true) return;
  throw new ApiError("confirmationRequired", `${what} would discard unsaved changes in the app`, {
    hint: "Ask the user to save (or discard) in the app first; agents cannot bypass this.",
  });
}

function parseProject(text: string): ProjectDocument {
  try {
    return parseProjectFile(text);
  } catch (error) {
    throw error instanceof ProjectFileError ? new ApiError("invalidParams", error.message) : error;
  }
}

/** Packed data, such as a mesh, shows its damage only while the project is opened. */
function blameFile(error: unknown): never {
  throw error instanceof ApiError ? error : new ApiError("invalidParams", errorText(error));
}

export const PROJECT_METHODS: SessionMethods = {
  async "project.new"(context, { name }) {
    context.ensureNoTx("project.new");
    context.ensureWritable();
    refuseDiscarding(context.host, "Starting a new project");
    projectOf(context).newProject(isString(name) ? name : "Untitled");
    // The name and revision are read after this wait, so they describe the new project.
    await context.state().whenSettled();
    return { projectName: context.state().projectName, revision: context.revision() };
  },
  async "project.open"(context, { path, text }) {
    context.ensureNoTx("project.open");
    context.ensureWritable();
    const opened = isString(path) ? new TextDecoder().decode(await readHostFile(context.host, path)) : String(text);
    // Parsing comes before the check for unsaved changes, so a broken file is reported as
    // invalidParams and never reaches open. The parsed result serves just for the feature count;
    // open gets the text again.
    const { features } = parseProject(opened);
    refuseDiscarding(context.host, "Opening a project");
    await projectOf(context).open(opened).catch(blameFile);
    // What is saved beside the document has to be loaded too before the summary evaluates the
    // model.
    await whenSavedStateLoaded();
    const summary = await summaryAfterChange(context.store);
    const { projectName } = context.state();
    return { projectName, featureCount: features.length, revision: context.revision(), ...summary };
  },
  async "project.save"(context, { path, name }) {
    context.ensureNoTx("project.save");
    // A wrong ending fails before the project text is built.
    if (isString(path)) refuseOtherEnding(path, PROJECT_MEDIA_TYPE);
    // The picture is asked for only when a file is written, not when the text goes back in the
    // answer.
    const text = await projectOf(context).text(isString(name) ? name : undefined, { withPicture: isString(path) });
    const bytes = new TextEncoder().encode(text);
    // Counts UTF-8 bytes, not characters, so "é" adds 2. The revision is taken before the file is
    // written, next to the text that it belongs to.
    const answer = { byteLength: bytes.length, revision: context.revision() };
    return isString(path) ? { path: await writeHostFile(context.host, path, bytes), ...answer } : { text, ...answer };
  },
};
