import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

/** What the other side of a wall is called: after the face that the wall lies behind, or for a case, in front of. */
export const wallKey = (featureId: string, faceKey: string, side: "inner" | "outer" = "inner"): string =>
  `${featureId}:${side}:${stripDuplicateSuffix(faceKey)}`;

/** Likewise, where the face may be open: nothing lies behind an opening, so what is drawn there keeps its name. */
export const wallOrOpeningKey = (
  featureId: string,
  faceKey: string,
  isOpen: boolean,
  side: "inner" | "outer" = "inner",
): string => (isOpen ? stripDuplicateSuffix(faceKey) : wallKey(featureId, faceKey, side));
