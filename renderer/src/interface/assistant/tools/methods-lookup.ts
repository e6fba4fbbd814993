/*
 * Lets agents look up the API step by step: without arguments they get an index of one line per
 * method, and with a name the details of a method, a feature kind or a shared definition. Details
 * come with the schema references they contain, which can be looked up in turn through def. An
 * unknown name raises an error with candidates to choose from.
 */
import { schemaRefs } from "#foundation/basics/json-schema/schema-refs.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ToolContent } from "#interface/host/assistant-bridge.ts";
import { apiFeatureKindSchemas, apiMethodSpecs, apiSchemaDefs } from "#store/api/api-registry.ts";

import { toolTextContent } from "./tool-content.ts";

const MAX_SUMMARY = 140;

/** What agents look up before they call a method. */
export function methodsLookup({ method, kind, def }: Readonly<Record<string, unknown>>): ToolContent {
  // The order decides when several arguments are given: method goes before kind, and kind before
  // def. A value that isn't a string counts as absent.
  if (isString(method)) {
    const specs = apiMethodSpecs();
    const spec = specs[method];
    if (spec) return toolTextContent({ method, ...spec, refs: [...schemaRefs(spec.params)] });
    // Compares by prefix without the dot, so "feature.make" suggests feature.create and also
    // features.list.
    const candidates = Object.keys(specs).filter((name) => name.startsWith(namespaceOf(method)));
    throw new ApiError("methodNotFound", `Unknown method "${method}"`, { details: { candidates } });
  }
  if (isString(kind)) {
    const kinds = apiFeatureKindSchemas();
    const schema = kinds[kind];
    if (schema) return toolTextContent({ kind, ...schema, refs: [...schemaRefs(schema.params)] });
    throw new ApiError("notFound", `Unknown feature kind "${kind}"`, { details: { candidates: Object.keys(kinds) } });
  }
  if (isString(def)) {
    const defs = apiSchemaDefs();
    const schema = defs[def];
    if (schema) return toolTextContent({ def, schema, refs: [...schemaRefs(schema)] });
    throw new ApiError("notFound", `Unknown definition "${def}"`, { details: { candidates: Object.keys(defs) } });
  }
  return toolTextContent(methodIndexText());
}

const namespaceOf = (method: string): string => method.split(".", 1)[0] ?? method;

function methodIndexText(): string {
  const byNamespace = new Map<string, string[]>();
  for (const [name, { kind, summary }] of Object.entries(apiMethodSpecs())) {
    const namespace = namespaceOf(name);
    // The heading is put in when a namespace first occurs, and its methods follow in the order of
    // the registry.
    const lines = byNamespace.get(namespace) ?? [`${namespace}:`];
    lines.push(`- ${name} (${kind}): ${firstSentence(summary)}`);
    byNamespace.set(namespace, lines);
  }
  return [
    "orvk.agent-api@1 methods (call with orvk_call {method, params}; details: orvk_methods {method}).",
    `Feature kinds for feature.create: ${Object.keys(apiFeatureKindSchemas()).join(", ")}.`,
    "",
    ...[...byNamespace.values()].flat(),
  ].join("\n");
}

/**
 * Splits at white space that follows a full stop, so the dot in "document.get" ends nothing and
 * the stop itself is kept. A longer sentence is cut at MAX_SUMMARY characters.
 */
const firstSentence = (summary: string): string => (summary.split(/(?<=\.)\s/u, 1)[0] ?? "").slice(0, MAX_SUMMARY);
