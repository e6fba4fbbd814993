/*
 * Assembles the description of the agent API as one JSON Schema document. The fixed parts, such as
 * units, transport and capabilities, are written here, while definitions, feature kinds and
 * methods come from the API registry and the error codes from the error module. The object is
 * built once, when the module loads.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import type { ApiFeatureKindSpec, ApiMethodSpec } from "#store/api/api-contribution.ts";
import { apiFeatureKindSchemas, apiMethodSpecs, apiSchemaDefs } from "#store/api/api-registry.ts";

import { apiErrorCodes, type ApiErrorCode } from "../errors/api-error.ts";

/** How the agent API names itself. */
export const AGENT_API = { api: "orvk.agent-api", version: 1 } as const;

/** The whole contract; references in methods and feature kinds lead to its `$defs`. */
export interface AgentApiSchemaDocument {
  readonly $schema: string;
  readonly $id: string;
  readonly title: string;
  /**
   * Filled together with `version` by the spread of `AGENT_API`, so both are changed there.
   */
  readonly api: string;
  readonly version: number;
  /**
   * Literal types: another unit or up axis wouldn't compile.
   */
  readonly units: { readonly length: "mm"; readonly angle: "deg"; readonly up: "+Z" };
  /**
   * Prose for the reader of the contract; changing it configures no server.
   */
  readonly transport: { readonly framing: string; readonly auth: string };
  readonly errorCodes: readonly ApiErrorCode[];
  /**
   * Typed as plain strings, so a capability that a method newly needs has to be added to the list
   * by hand.
   */
  readonly capabilities: readonly string[];
  /**
   * The record must stay the registry's own: a copy would miss definitions registered after this
   * module loads.
   */
  readonly $defs: Readonly<Record<string, JsonSchema>>;
  readonly featureKinds: Readonly<Record<string, ApiFeatureKindSpec>>;
  readonly methods: Readonly<Record<string, ApiMethodSpec>>;
  readonly limits: { readonly sketchEntities: string };
}

/** Shows what modules register at any time, since it holds the registries' own records. */
export const SCHEMA_DOCUMENT: AgentApiSchemaDocument = {
  $schema: "https://json-schema.org/draft/2020-12/schema",
  $id: "https://vovarovad.example/schemas/korvath/agent-api-v1.schema.json",
  title: "VovaroVAD Korvath agent API",
  ...AGENT_API,
  units: { length: "mm", angle: "deg", up: "+Z" },
  transport: {
    framing: "JSON-RPC 2.0; headless: one JSON object per line on stdio; app: HTTP POST /rpc",
    auth: 'app endpoint: "Authorization: Bearer <session token>", loopback only, off by default',
  },
  errorCodes: apiErrorCodes,
  capabilities: ["document.read", "document.write", "view.write", "filesystem.read", "filesystem.write"],
  $defs: apiSchemaDefs(),
  featureKinds: apiFeatureKindSchemas(),
  methods: apiMethodSpecs(),
  limits: {
    sketchEntities:
      "The solver handles points, lines, circles, arcs, ellipses, elliptic arcs, splines and text, with every constraint and dimension kind in $defs; splines are held by their points, texts by their anchor.",
  },
};
