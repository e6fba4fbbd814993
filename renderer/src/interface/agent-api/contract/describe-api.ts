import { schemaRefs } from "#foundation/basics/json-schema/schema-refs.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import { SCHEMA_DOCUMENT, type AgentApiSchemaDocument } from "./schema-document.ts";

/** The contract, or what the patterns pick of it together with the definitions that this needs. */
export function describeApi(filter?: unknown): AgentApiSchemaDocument {
  if (filter === undefined) return SCHEMA_DOCUMENT;
  const patterns = [filter].flat().filter(isString);
  const isWanted = (name: string): boolean => patterns.some((pattern) => matchesApiFilter(name, pattern));

  const methods = pick(SCHEMA_DOCUMENT.methods, isWanted);
  const featureKinds = pick(SCHEMA_DOCUMENT.featureKinds, (kind) => isWanted(kind) || isWanted(`feature.${kind}`));
  const needed = referencedDefs([methods, featureKinds], SCHEMA_DOCUMENT.$defs);
  return { ...SCHEMA_DOCUMENT, $defs: pick(SCHEMA_DOCUMENT.$defs, (name) => needed.has(name)), featureKinds, methods };
}

const pick = <Entry>(
  entries: Readonly<Record<string, Entry>>,
  isWanted: (name: string) => boolean,
): Readonly<Record<string, Entry>> => Object.fromEntries(Object.entries(entries).filter(([name]) => isWanted(name)));

function matchesApiFilter(name: string, untrimmed: string): boolean {
  const pattern = untrimmed.trim();
  if (pattern === "") return false;
  if (!pattern.includes("*")) return name === pattern || name.startsWith(`${pattern}.`);
  return matchesGlob(name, pattern.split("*"));
}

/** Whether the pieces follow one another in the name, from its start to its end. No regular expression: clients write these. */
function matchesGlob(name: string, pieces: readonly string[]): boolean {
  const [first = ""] = pieces;
  const last = pieces.at(-1) ?? "";
  if (!name.startsWith(first)) return false;
  let at = first.length;
  for (const piece of pieces.slice(1, -1)) {
    const found = name.indexOf(piece, at);
    if (found < 0) return false;
    at = found + piece.length;
  }
  return name.length - last.length >= at && name.endsWith(last);
}

/** The definitions that a fragment names, and those that they name in turn. */
function referencedDefs(fragment: unknown, defs: AgentApiSchemaDocument["$defs"]): ReadonlySet<string> {
  const reached = new Set<string>();
  const visit = (schema: unknown): void => {
    for (const name of schemaRefs(schema)) {
      if (!defs[name] || reached.has(name)) continue;
      reached.add(name);
      visit(defs[name]);
    }
  };
  visit(fragment);
  return reached;
}
