import type { DocumentFields } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { isPickTool } from "#store/tools/active-tool.ts";

import { drawingPlaneNormal } from "./viewport-modes.ts";

/** The pointer belongs to a tool, or to the sketch that is open. */
export const toolOrSketchActive = ({ activeTool }: Pick<DocumentFields, "activeTool">): boolean =>
  activeTool !== null || drawingPlaneNormal() !== null;

/** While it holds, modules hide what they show in the view, and bodies stand where the document has them. */
export const toolOrMeasureActive = ({
  activeTool,
  viewState,
}: Pick<DocumentFields, "activeTool" | "viewState">): boolean =>
  (activeTool !== null && !isPickTool(activeTool)) || viewState.measureEnabled || drawingPlaneNormal() !== null;

/** For what follows moving bodies: a study that plays on under a tool changes nothing in the view. */
export const unlessToolOrMeasure = (onChange: () => void) => (): void => {
  if (!toolOrMeasureActive(documentStore.getState())) onChange();
};
