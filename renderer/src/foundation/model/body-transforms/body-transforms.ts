import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";

import type { AssemblyDocument } from "../assembly/assembly-document.ts";
import type { ResultBody } from "../evaluation/result-body.ts";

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

export interface BodyTransformContext {
  readonly assemblyDocument: AssemblyDocument;
  readonly bodies: readonly ResultBody[];
  /** The bodies in each Items folder, at any depth. */
  readonly folderBodies: ReadonlyMap<string, readonly string[]>;
  readonly parameters: ReadonlyMap<string, number>;
}

/** Column-major matrices of 16 numbers by body id; bodies without one stay. */
export type BodyTransforms = ReadonlyMap<string, readonly number[]>;

/** A module that knows where the bodies are for one kind of request. */
export interface BodyTransformSource {
  readonly kind: BodyTransformRequest["kind"];
  readonly module: string;
  provide(
    request: BodyTransformRequest,
    context: BodyTransformContext,
  ): { readonly transforms: BodyTransforms } | { readonly problem: string };
}

const sources = keyedRegistry<BodyTransformSource>("Body transform source", ({ kind }) => kind);

/** Whoever shows or writes bodies elsewhere than where they are needs no module above it for that. */
export const registerBodyTransformSource = (source: BodyTransformSource): void => sources.register(source);

/** Fails with a message for the user. */
export function requireBodyTransforms(request: BodyTransformRequest, context: BodyTransformContext): BodyTransforms {
  const answer = sources.get(request.kind)?.provide(request, context);
  if (!answer) throw new Error(`This build cannot place bodies by "${request.kind}"`);
  if ("problem" in answer) throw new Error(answer.problem);
  return answer.transforms;
}
