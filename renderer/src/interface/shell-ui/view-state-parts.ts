import type { ProjectDocument } from "#foundation/document/project-document.ts";
import { registerViewStatePart } from "#foundation/document/view-state-parts.ts";
import { isRecord } from "#foundation/document/value-tests.ts";

/** How the project was looked at when it was saved; empty for a new project. */
export const savedViewStateOf = (project: ProjectDocument | null): Readonly<Record<string, unknown>> =>
  isRecord(project?.viewState) ? project.viewState : {};

export function registerViewStateParts(): void {
  registerViewStatePart({ key: "workspace", module: "shell-ui", order: 650 });
  registerViewStatePart({ key: "savedViews", module: "shell-ui", order: 700 });
}
