/** How long an agent waits for the user. The main process gives up on a tool a minute later. */
export const USER_ANSWER_TIMEOUT_MS = 5 * 60_000;
