import { ApiError } from "#interface/agent-api/errors/api-error.ts";

/** Refuses an input of a mesh boolean. */
export const unusableInput = (message: string): ApiError =>
  new ApiError("invalidParams", message, {
    hint: "Every input must be a closed, manifold solid (reliefs and kernel solids are; scan meshes often are not).",
  });
