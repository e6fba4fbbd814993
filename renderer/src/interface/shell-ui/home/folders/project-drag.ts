/*
 * Lets projects be dragged into folders. A drag carries the project's path under a data type of
 * its own, and an element with the properties from useProjectDrop accepts that type alone, marks
 * itself while the pointer is over it and passes the dropped path to fileProject.
 */
import { useState, type DragEvent } from "react";

import { fileProject } from "./filing.ts";

const PROJECT_TYPE = "application/x-orvk-home-project";

export function startProjectDrag({ dataTransfer }: DragEvent, path: string): void {
  dataTransfer.setData(PROJECT_TYPE, path);
  dataTransfer.effectAllowed = "move";
}

/** The properties of an element that files the projects dropped on it; null is the top level. */
export function useProjectDrop(folder: string | null) {
  const [isOver, setIsOver] = useState(false);
  return {
    "data-drop-target": isOver ? "true" : undefined,
    onDragOver(event: DragEvent): void {
      // During dragover the browser reveals the types but not the data, so the path can't be read
      // before the drop.
      if (!event.dataTransfer.types.includes(PROJECT_TYPE)) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "move";
      setIsOver(true);
    },
    onDragLeave: (): void => setIsOver(false),
    onDrop(event: DragEvent): void {
      setIsOver(false);
      const path = event.dataTransfer.getData(PROJECT_TYPE);
      if (path === "") return;
      event.preventDefault();
      fileProject(path, folder);
    },
  };
}
