import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import { registerViewStatePart } from "#foundation/model/document/view-state-parts.ts";

/** How the project was looked at when it was saved; empty for a new project. */
export const savedViewStateOf = (project: ProjectDocument | null): Readonly<Record<string, unknown>> =>
  isRecord(project?.viewState) ? project.viewState : {};

export function registerViewStateParts(): void {
  registerViewStatePart({ key: "workspace", module: "shell-ui", order: 650 });
  registerViewStatePart({ key: "savedViews", module: "shell-ui", order: 700 });
}
