import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";

import { serializeProject } from "#foundation/model/project-file/write-project.ts";

import type { AppHome } from "../support/program/start-app.ts";

export const projectText = (projectName: string): string =>
  serializeProject({
    appVersion: "1",
    projectName,
    features: [],
    parameters: [{ id: "width", name: "width", unit: "mm", value: 20 }],
    createdAt: "2026-01-01T00:00:00.000Z",
  });

/** As a program that crashed leaves it: the next start offers it, and has unsaved changes once it is recovered. */
export function leaveUnsavedWork({ dataFolder }: AppHome, projectName: string): void {
  mkdirSync(dataFolder, { recursive: true });
  const copy = { text: projectText(projectName), when: "2026-01-02T00:00:00.000Z" };
  writeFileSync(join(dataFolder, "korvath-recovery.json"), JSON.stringify(copy));
}
