// What most methods of the agent API are, and what a client must be allowed to do to call them.

export const QUERY = { kind: "query", capability: "document.read" } as const;
export const COMMAND = { kind: "command", capability: "document.write" } as const;
/** Its change joins an open transaction. */
export const TRANSACTIONAL_COMMAND = { ...COMMAND, transactional: true } as const;
