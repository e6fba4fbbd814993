import type { SketchToolKind } from "./sketch-tool-kind.ts";

/** Every pick of an edge or a face is a whole gesture. */
export interface ProjectTool {
  readonly kind: "project";
}

export const projectTool: SketchToolKind<ProjectTool> = {
  start: () => ({ kind: "project" }),
  hasPendingInput: () => false,
};
