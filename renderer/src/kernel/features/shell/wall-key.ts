import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

/** What the other side of a wall is called: after the face that the wall lies behind, or for a case, in front of. */
export const wallKey = (featureId: string, faceKey: string, side: "inner" | "outer" = "inner"): string =>
  `${featureId}:${side}:${stripDuplicateSuffix(faceKey)}`;
