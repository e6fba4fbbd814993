import { getCheckKind, type BodyNames } from "./check-kinds.ts";
import type { CheckRecord } from "./check-record.ts";

/** The user's name for the check, or what it tests. */
export function checkDisplayName({ name, kind, params }: CheckRecord, bodyName: BodyNames): string {
  if (name !== undefined) return name;
  const definition = getCheckKind(kind);
  if (!definition) return kind;
  try {
    const text = definition.describe(params, bodyName);
    return text.charAt(0).toUpperCase() + text.slice(1);
  } catch {
    // Stored parameters need not be valid.
    return definition.label;
  }
}
