import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";

import type { CheckOutcome } from "./check-outcome.ts";
import type { CheckRecord } from "./check-record.ts";

export type CheckParams = CheckRecord["params"];
/** From a body's id to the name that the user knows it by. */
export type BodyNames = (bodyId: string) => string;

/** What checks are evaluated against. */
export interface CheckRunContext {
  readonly evaluation: EvaluationResult;
  /** The steps that the evaluation belongs to. */
  readonly features: readonly FeatureRecord[];
  /** In a sweep, those of the sample and not the document's. */
  readonly parameters: readonly Parameter[];
  /** Null while it is not ready. */
  readonly kernel: KernelClient | null;
  readonly bodyName: BodyNames;
  readonly cancelled: () => boolean;
  /** For the kernel's part of one check. */
  readonly budgetMs: number;
}

/** A number that the editor of checks asks for. */
export interface CheckKindField {
  /** Of the parameter. */
  readonly key: string;
  readonly label: string;
  readonly unit: string;
  readonly min?: number;
  readonly optional?: boolean;
  readonly integer?: boolean;
}

export interface CheckKind {
  /** Such as "bodyCount": a letter, then at most 63 letters, digits or points. */
  readonly kind: string;
  readonly module: string;
  readonly label: string;
  /** One line for those who choose a kind. */
  readonly hint: string;
  /** For agents. */
  readonly summary: string;
  /** References lead to the definitions of the agent API. */
  readonly paramsSchema: JsonSchema;
  /** What the schema can't say; null when all is well. */
  readonly problem?: (params: CheckParams) => string | null;
  /** Names what is tested, in the middle of a sentence. */
  readonly describe: (params: CheckParams, bodyName: BodyNames) => string;
  /** The bodies that the check reads; null for all. */
  readonly dependsOn: (params: CheckParams) => readonly string[] | null;
  /** Whatever else the result depends on. */
  readonly fingerprint?: (params: CheckParams, context: CheckRunContext) => string;
  /** Where the time goes: the cheap ones run first. */
  readonly cost: "instant" | "kernel" | "worker";
  readonly fields: readonly CheckKindField[];
  /** Parameters for what is selected, or why it does not fit. */
  readonly fromSelection?: (selection: readonly SelectionItem[], evaluation: EvaluationResult) => CheckParams | string;
  readonly evaluate: (params: CheckParams, context: CheckRunContext) => CheckOutcome | Promise<CheckOutcome>;
}

const kinds = keyedRegistry<CheckKind>("Check kind", ({ kind }) => kind);

export const registerCheckKind = kinds.register;
export const getCheckKind = kinds.get;
/** In order of registration. */
export const listCheckKinds = kinds.all;
