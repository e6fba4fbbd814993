export type JsonTypeName = "null" | "boolean" | "integer" | "number" | "string" | "array" | "object";

/** The part of JSON Schema (draft 2020-12) that parameters are described with and checked against. */
export interface JsonSchema {
  /** "#/$defs/" and a name. */
  readonly $ref?: string;
  readonly $defs?: Readonly<Record<string, JsonSchema>>;
  readonly type?: JsonTypeName | readonly JsonTypeName[];
  readonly const?: unknown;
  readonly enum?: readonly unknown[];
  readonly minimum?: number;
  readonly maximum?: number;
  readonly exclusiveMinimum?: number;
  readonly minLength?: number;
  readonly pattern?: string;
  readonly minItems?: number;
  readonly maxItems?: number;
  readonly items?: JsonSchema;
  readonly required?: readonly string[];
  readonly properties?: Readonly<Record<string, JsonSchema>>;
  readonly additionalProperties?: boolean | JsonSchema;
  readonly oneOf?: readonly JsonSchema[];
  readonly anyOf?: readonly JsonSchema[];
  // Only for readers:
  readonly title?: string;
  readonly description?: string;
  readonly default?: unknown;
}
