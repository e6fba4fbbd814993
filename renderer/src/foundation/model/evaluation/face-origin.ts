import type { ResultFace } from "./result-body.ts";

const makerOf = (key: string): string => key.split(":", 1)[0] ?? key;

/** Whether one of the steps made the face: a face is named after the step that it came from. */
export const isFaceMadeBy = (
  { key, aliases }: Pick<ResultFace, "key" | "aliases">,
  featureIds: ReadonlySet<string>,
): boolean => featureIds.has(makerOf(key)) || aliases.some((alias) => featureIds.has(makerOf(alias)));
