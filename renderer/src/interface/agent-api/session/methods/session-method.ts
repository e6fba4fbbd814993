import type { ApiHandlerContext, ApiParams } from "../handler-context.ts";
import type { SessionRuntime } from "../session-runtime.ts";

/** What the session's own methods get: they also reach what the session keeps to itself. */
export interface SessionContext extends ApiHandlerContext {
  readonly session: SessionRuntime;
}

/** The handlers of several methods by name. */
export type SessionMethods = Readonly<Record<string, (context: SessionContext, params: ApiParams) => unknown>>;
