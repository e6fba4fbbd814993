/*
 * Starts a project from a template. An empty project named after it first replaces the open one; a
 * blank template ends there, while others are modelled step by step through a session, then loaded
 * again as a finished, unchanged document. The session opener has to be set beforehand, or only
 * the empty project and an error remain.
 */
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { rememberProject } from "#store/document/remember-project.ts";
import { getProjectTemplate, type ProjectTemplate } from "#store/modules/project-templates.ts";

import type { ProjectFileRuntime } from "./project-file-runtime.ts";
import type { ProjectFileState } from "./project-file-state.ts";
import { failureText } from "./read-project-text.ts";
import type { OpenTemplateSession, TemplateSession } from "./template-session.ts";

const BLANK_TEMPLATE = "blank";

export function templateActions(
  runtime: ProjectFileRuntime,
): Pick<ProjectFileState, "newFromTemplate" | "setTemplateSession"> {
  const { get, set } = runtime;
  let openSession: OpenTemplateSession | null = null;
  return {
    setTemplateSession(open) {
      openSession = open;
    },
    async newFromTemplate(id) {
      const template = getProjectTemplate(id);
      const isBlank = id === BLANK_TEMPLATE;
      if (!get().newProject(template.name, { keepHome: !isBlank })) return false;
      runtime.initialName = template.name;
      if (isBlank) return true;
      if (!openSession) {
        set({ loadError: "The CAD kernel is not available; templates need it." });
        return false;
      }
      const session = openSession();
      try {
        // Awaited here so that the session is disposed after the build has ended, not as soon as
        // it has begun.
        return await get().runBusy(`Creating “${template.name}”…`, () => build(runtime, template, session));
      } finally {
        session.dispose();
      }
    },
  };
}

async function build(
  runtime: ProjectFileRuntime,
  template: ProjectTemplate,
  session: TemplateSession,
): Promise<boolean> {
  const { get, set, document, changes, recovery } = runtime;
  const { name } = template;
  // Another project may be opened while this one is being modelled.
  const isStillOpen = rememberProject(document);
  runtime.isBuilding = true;
  try {
    await template.build(async (method, params) => {
      // Asked again at each call, so a template that is still running can't model into a project
      // opened meanwhile; the error ends its build.
      if (isStillOpen()) return session.handle(method, params);
      throw new Error("Another project was opened");
    });
    await document.getState().whenSettled();
  } catch (error) {
    // The other project stays as it is: neither the empty replacement nor the error message below
    // is meant for it.
    if (!isStillOpen()) return false;
    runtime.isBuilding = false;
    get().newProject(name, { keepHome: true });
    runtime.initialName = name;
    set({ loadError: failureText(error, `Could not create “${name}”`) });
    return false;
  }
  if (!isStillOpen()) return false;
  runtime.isBuilding = false;

  // Loaded once more, so that undo does not take the template apart.
  const state = document.getState();
  const options = { projectName: name, parameters: state.parameters };
  if (!changes.whileLoading(() => state.loadDocument(state.features, options))) return false;
  // The watcher compares the list of steps by identity, so the mark is taken after loading, from
  // the list that the document holds then.
  changes.setSaved(changes.mark());
  set({ dirty: false, loadError: null });
  void recovery.drop();
  uiStore.getState().sendCamera({ kind: "fitAll" });
  uiStore.getState().setHomeOpen(false);
  return true;
}
