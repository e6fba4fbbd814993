import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";

export interface ApiMethodSpec {
  /** "meta": about the API itself; "query": changes nothing; "command": changes something or produces a file. */
  readonly kind: "meta" | "query" | "command";
  /** What a client must be allowed to do. */
  readonly capability: "document.read" | "document.write" | "view.write";
  /** The change joins an open transaction. */
  readonly transactional?: true;
  readonly summary: string;
  readonly params: JsonSchema;
  /** A sketch of the answer's shape, for readers. */
  readonly result: string;
}

export interface ApiMethod {
  readonly spec: ApiMethodSpec;
  /**
   * Without one the session itself serves the method. The session passes a record of its own, which stands above this
   * layer: handlers name its type, and only sessions call them.
   */
  handler?(this: void, context: object, params: Readonly<Record<string, unknown>>, method: string): unknown;
}

/** A kind of step that agents can make. */
export interface ApiFeatureKindSpec {
  readonly label: string;
  readonly summary: string;
  readonly params: JsonSchema;
}

/** A module's part of the agent API. Groups of all modules are listed by `order` (`API_ORDER`). */
export interface ApiContribution {
  readonly methods?: readonly { readonly order: number; readonly methods: Readonly<Record<string, ApiMethod>> }[];
  readonly defs?: readonly { readonly order: number; readonly defs: Readonly<Record<string, JsonSchema>> }[];
  readonly featureKinds?: readonly {
    readonly order: number;
    readonly kinds: Readonly<Record<string, ApiFeatureKindSpec>>;
  }[];
}
