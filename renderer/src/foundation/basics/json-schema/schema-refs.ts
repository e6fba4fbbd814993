import { isRecord, isString } from "../values/value-tests.ts";

/** What a reference to a shared definition begins with. */
export const DEFINITIONS = "#/$defs/";

/** The shared definitions that a schema names itself. */
export function schemaRefs(schema: unknown): ReadonlySet<string> {
  const names = new Set<string>();
  const visit = (value: unknown): void => {
    if (Array.isArray(value)) for (const item of value) visit(item);
    if (!isRecord(value)) return;
    for (const [key, member] of Object.entries(value)) {
      if (key === "$ref" && isString(member)) names.add(member.replace(DEFINITIONS, ""));
      else visit(member);
    }
  };
  visit(schema);
  return names;
}
