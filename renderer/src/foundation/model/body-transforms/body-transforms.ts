import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";

import type { AssemblyDocument } from "../assembly/assembly-document.ts";
import type { FeatureRecord } from "../document/project-document.ts";
import type { EvaluationResult } from "../evaluation/evaluation-result.ts";
import type { ItemsMeta } from "../items/items-meta.ts";

/** Values of the assembly's degrees of freedom, by their ids. */
export type PoseValues = Readonly<Record<string, number>>;

/** Where bodies may be asked to stand instead of where they were modelled. */
export type BodyTransformRequest =
  | {
      readonly kind: "explode";
      readonly viewId: string;
      /** By default the whole view. */
      readonly step?: number;
      /** From 0 to 1. */
      readonly progress?: number;
      readonly pose?: PoseValues;
    }
  | { readonly kind: "pose"; readonly values: PoseValues }
  /** `t` in seconds. */
  | { readonly kind: "motion"; readonly studyId: string; readonly t: number };

/** All that a source may read: an edit of the document does not upset what is working with one. */
export interface BodyTransformContext extends Pick<
  EvaluationResult,
  "bodies" | "sketches" | "datums" | "movedReferences"
> {
  readonly assemblyDocument: AssemblyDocument;
  readonly features: readonly FeatureRecord[];
  readonly items: ItemsMeta;
  /** The bodies in each Items folder, at any depth. */
  readonly folderBodies: ReadonlyMap<string, readonly string[]>;
  readonly parameters: ReadonlyMap<string, number>;
}

/** Column-major matrices of 16 numbers by body id; bodies without one stay. */
export type BodyTransforms = ReadonlyMap<string, readonly number[]>;

export type BodyTransformAnswer = { readonly transforms: BodyTransforms } | { readonly problem: string };

/** A module that knows where the bodies are for one kind of request. */
export interface BodyTransformSource {
  readonly kind: BodyTransformRequest["kind"];
  readonly module: string;
  provide(request: BodyTransformRequest, context: BodyTransformContext): BodyTransformAnswer;
}

const sources = keyedRegistry<BodyTransformSource>("Body transform source", ({ kind }) => kind);

/** Whoever shows or writes bodies elsewhere than where they are needs no module above it for that. */
export const registerBodyTransformSource = (source: BodyTransformSource): void => sources.register(source);

export const hasBodyTransformSource = (kind: BodyTransformRequest["kind"]): boolean => sources.get(kind) !== undefined;

export const provideBodyTransforms = (
  request: BodyTransformRequest,
  context: BodyTransformContext,
): BodyTransformAnswer =>
  sources.get(request.kind)?.provide(request, context) ?? {
    problem: `This build cannot place bodies by "${request.kind}"`,
  };

/** Fails with a message for the user. */
export function requireBodyTransforms(request: BodyTransformRequest, context: BodyTransformContext): BodyTransforms {
  const answer = provideBodyTransforms(request, context);
  if ("problem" in answer) throw new Error(answer.problem);
  return answer.transforms;
}
