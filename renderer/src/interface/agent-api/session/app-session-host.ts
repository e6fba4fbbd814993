import { getProjectFileActions } from "#store/project-file/project-file-actions.ts";

import type { ApiSessionHost, LeaseSource } from "./session-host.ts";

/** Builds a template in this window: what that makes belongs to no file yet, and no lease keeps the user out. */
export const TEMPLATE_HOST: ApiSessionHost = {
  server: "app",
  // Nobody in the window touches files; clients read and write those themselves.
  capabilities: new Set(["document.read", "document.write", "view.write"]),
};

/** For clients that work in this window. */
export function appSessionHost(lease: LeaseSource): ApiSessionHost {
  const project = getProjectFileActions();
  return {
    ...TEMPLATE_HOST,
    lease,
    ...(project && { project, hasUnsavedChanges: () => project.hasUnsavedChanges() }),
  };
}
