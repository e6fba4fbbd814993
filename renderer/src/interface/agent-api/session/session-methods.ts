import type { ApiHandler } from "./handler-context.ts";

/** The methods that the contract lists without a handler. */
export const SESSION_METHODS: ReadonlyMap<string, ApiHandler> = new Map(Object.entries<ApiHandler>({}));
