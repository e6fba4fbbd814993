import type { DocumentState } from "./document-state.ts";

/** Whether the state differs in more than these fields, which change many times a second. */
export const changedBesides = (
  fields: readonly (keyof DocumentState)[],
  state: DocumentState,
  former: DocumentState,
): boolean => {
  const before: Readonly<Record<string, unknown>> = { ...former };
  const ignored: readonly string[] = fields;
  return Object.entries(state).some(([key, value]) => !Object.is(value, before[key]) && !ignored.includes(key));
};
