import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";

import { currentFaceStyles } from "./current-face-styles.ts";

/** What a body's shape and the names of its faces decide; a body that only gets another name or colour shares it. */
export type BodyGeometry = Pick<ResultBody, "meshId" | "min" | "max" | "volume" | "valid" | "mesh" | "faces" | "edges">;

/** Adds what the body is called and how it looks. */
export const resultBody = (
  { id, name, color, createdBy, itemPath, faceStyles }: BodyRecord,
  geometry: BodyGeometry,
): ResultBody => ({
  id,
  name,
  color,
  createdBy,
  ...geometry,
  ...(itemPath && { itemPath }),
  ...(faceStyles && { faceStyles: currentFaceStyles(faceStyles, geometry.faces) }),
});
