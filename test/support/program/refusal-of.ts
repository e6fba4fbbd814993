import { apiErrorPayload, type ApiErrorPayload } from "#interface/agent-api/errors/api-error.ts";

/** What a client of the agent API is told of a failure; nothing when there is none. */
export function refusalOf(run: () => unknown): ApiErrorPayload | undefined {
  try {
    run();
  } catch (error) {
    return apiErrorPayload(error);
  }
  return undefined;
}
