/*
 * Joins each assembly spec with its handler into the table of API methods. A call runs through one
 * wrapper, which looks up the handler by name and turns refused edits into API errors.
 */
import { AssemblyEditError } from "#foundation/model/assembly/edit-error.ts";
import { refusedEditError } from "#interface/agent-api/errors/error-makers.ts";
import type { ApiHandler, ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { ASSEMBLY_SPECS, type AssemblyMethodName } from "./assembly-specs.ts";
import { COMPONENT_HANDLERS } from "./component-methods.ts";
import { COUPLING_HANDLERS } from "./coupling-methods.ts";
import { FILE_HANDLERS } from "./file-methods.ts";
import { JOINT_HANDLERS } from "./joint-methods.ts";
import { POSE_HANDLERS } from "./pose-methods.ts";

/**
 * The type demands a handler for each name in the specs; where groups share a name, the later one
 * wins.
 */
const HANDLERS: Readonly<Record<AssemblyMethodName, ApiHandler>> = {
  ...COMPONENT_HANDLERS,
  ...JOINT_HANDLERS,
  ...COUPLING_HANDLERS,
  ...POSE_HANDLERS,
  ...FILE_HANDLERS,
};

function assemblyApiError(error: unknown): unknown {
  // Other errors pass through unchanged.
  if (!(error instanceof AssemblyEditError)) return error;
  const hint = "assembly.get lists every component, joint, coupling and pose.";
  return refusedEditError(error, hint);
}

const handlers = new Map(Object.entries(HANDLERS));

export const ASSEMBLY_METHODS: Readonly<Record<string, ApiMethod>> = Object.fromEntries(
  Object.entries(ASSEMBLY_SPECS).map(([name, spec]): [string, ApiMethod] => [
    name,
    {
      spec,
      async handler(context: ApiHandlerContext, params) {
        try {
          // Without the await, a rejected promise would leave the try block before the catch could
          // translate it.
          return await handlers.get(name)?.(context, params, name);
        } catch (error) {
          throw assemblyApiError(error);
        }
      },
    },
  ]),
);
