import type { SketchToolKind } from "./sketch-tool-kind.ts";

/** Every pick of an edge or a face is a whole gesture. */
export interface ProjectTool {
  readonly kind: "project";
}

export const projectTool: SketchToolKind<ProjectTool> = {
  label: "Project",
  command: {
    id: "sketch.project",
    shortcut: "P",
    keywords: ["use edge", "reference", "silhouette", "intersect", "include geometry"],
  },
  place: "more",
  start: () => ({ kind: "project" }),
  prompt: () => "Click body edges or faces to project.",
  hint: () => "Projects body edges and faces into the sketch. Esc ends.",
};
